using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>A battlefield: its terrains and roads, and the scenery around them.</summary>
public sealed class MapData : DataAsset
{
    private MapGraph? _graph;

    /// <summary>The name that identifies the map in results and on servers.</summary>
    public string Key => Name;

    public string Title { get; init; } = null!;

    /// <summary>The arena that the map belongs to. Players start in arena 1, so 0 excludes the map from random selection.</summary>
    [Authored, AuthoredRange(0, int.MaxValue)]
    public int Arena { get; init; }

    public int MaxArena { get; init; } = int.MaxValue;

    /// <summary>Additional objects that the simulation needs, such as obstacles, or null.</summary>
    public Template? Prefab { get; init; }

    public MapSkinData Skin { get; init; } = null!;

    /// <summary>The template that displays the battlefield. Null where battles are not displayed, as on a server.</summary>
    public Template? VisualPrefab { get; internal set; }

    /// <summary>The image of the land between the terrains. Null if the content has no such images.</summary>
    public Sprite? Ground { get; internal set; }

    public TerrainData Terrain { get; init; } = null!;

    public MapLayoutData Layout { get; init; } = null!;

    /// <summary>The graph of the map's roads, which all battles on the map share.</summary>
    public MapGraph Graph => _graph ??= new MapGraph(Layout);

    public override IEnumerable<(string Key, string Problem)> FindMistakes()
    {
        // Reports these errors for the layout because that is where authors have to fix them.
        foreach (var (key, problem) in MapValidator.Validate(Layout, Terrain))
            throw Layout.CreateError(key, problem);
        return [];
    }
}
