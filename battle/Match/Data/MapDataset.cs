namespace Taloran.Shared.Game.Data;

public sealed class MapDataset(IEnumerable<MapData> maps) : Dataset<string, MapData>(maps, static map => map.Key)
{
    /// <summary>The maps of an arena, or those of all arenas up to it when it has none.</summary>
    public IEnumerable<MapData> ByArena(int arena)
    {
        var own = this.Where(map => map.Arena == arena).ToList();
        return own.Count > 0 ? own : UntilArena(arena);
    }

    /// <summary>The maps of all arenas from the first to this one.</summary>
    public IEnumerable<MapData> UntilArena(int arena) => this.Where(map => map.Arena >= 1 && map.Arena <= Math.Min(arena, map.MaxArena));
}
