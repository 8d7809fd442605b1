using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>A battlefield: its terrains and roads, and the scenery around them.</summary>
public sealed class MapData : DataAsset
{
    private MapGraph? _graph;

    /// <summary>The name by which results and servers speak of the map.</summary>
    public string Key => Name;

    public string Title { get; init; } = null!;

    /// <summary>The stage of a player's progress at which the map joins; 0 keeps it out of every choice.</summary>
    [Authored, AuthoredRange(0, int.MaxValue)]
    public int Arena { get; init; }

    public int MaxArena { get; init; } = int.MaxValue;

    /// <summary>What else the simulation needs to know of the ground, like obstacles; null for an open field.</summary>
    public Template? Prefab { get; init; }

    public MapSkinData Skin { get; init; } = null!;

    /// <summary>What shows the field to players; null where nothing does, as on a server.</summary>
    public Template? VisualPrefab { get; internal set; }

    /// <summary>The land that is seen between the terrains, or null where nobody sees battles.</summary>
    public Sprite? Ground { get; internal set; }

    public TerrainData Terrain { get; init; } = null!;

    public MapLayoutData Layout { get; init; } = null!;

    /// <summary>The roads of the map, worked out once for all battles on it.</summary>
    public MapGraph Graph => _graph ??= new MapGraph(Layout);

    public override IEnumerable<(string Key, string Problem)> FindMistakes()
    {
        // They show on this map, but are to be mended in its layout.
        foreach (var (key, problem) in MapValidator.Validate(Layout, Terrain))
            throw Layout.CreateError(key, problem);
        return [];
    }
}
