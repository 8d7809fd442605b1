namespace Taloran.Shared.Game.Data;

public sealed class MapDataset(IEnumerable<MapData> maps) : Dataset<string, MapData>(maps, static map => map.Key)
{
    /// <summary>Returns the maps of an arena. If it has none, returns those of all earlier arenas.</summary>
    public IEnumerable<MapData> ByArena(int arena)
    {
        var own = this.Where(map => map.Arena == arena).ToList();
        return own.Count > 0 ? own : UntilArena(arena);
    }

    /// <summary>
    /// Returns the maps of all arenas from the first to the given one. Excludes maps whose <see cref="MapData.MaxArena"/> is
    /// lower than their own arena.
    /// </summary>
    public IEnumerable<MapData> UntilArena(int arena) => this.Where(map => map.Arena >= 1 && map.Arena <= Math.Min(arena, map.MaxArena));
}
