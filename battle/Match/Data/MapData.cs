using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>A battlefield: its terrains and roads, and the scenery around them.</summary>
public sealed class MapData
{
    private MapGraph? _graph;

    public required string Name { get; init; }

    /// <summary>The name by which results and servers speak of the map.</summary>
    public string Key => Name;

    public string Title { get; init; } = "";

    /// <summary>The stage of a player's progress at which the map joins; 0 keeps it out of every choice.</summary>
    public int Arena { get; init; }

    public int MaxArena { get; init; } = int.MaxValue;

    public TerrainData Terrain { get; init; } = null!;

    public MapLayoutData Layout { get; init; } = null!;

    /// <summary>The roads of the map, worked out once for all battles on it.</summary>
    public MapGraph Graph => _graph ??= new MapGraph(Layout);
}
