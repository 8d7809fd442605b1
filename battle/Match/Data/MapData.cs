using Engine.Content;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>A battlefield: its terrains and roads, and the scenery around them.</summary>
public sealed class MapData : DataAsset
{
    private MapGraph? _graph;

    /// <summary>The name by which results and servers speak of the map.</summary>
    public string Key => Name;

    public string Title { get; init; } = "";

    /// <summary>The stage of a player's progress at which the map joins; 0 keeps it out of every choice.</summary>
    public int Arena { get; init; }

    public int MaxArena { get; init; } = int.MaxValue;

    /// <summary>What the simulation needs of the ground: where units can walk and what blocks their sight.</summary>
    public Template Prefab { get; init; } = null!;

    public TerrainData Terrain { get; init; } = null!;

    public MapLayoutData Layout { get; init; } = null!;

    /// <summary>The roads of the map, worked out once for all battles on it.</summary>
    public MapGraph Graph => _graph ??= new MapGraph(Layout);
}
