using Engine;
using Engine.Content;
using Engine.Graphics;

namespace Taloran.Shared.Game.Data;

/// <summary>
/// The look that the maps of an arena share. A skin can have its own variants of sprites: in the skin "frost", the variant of
/// <c>castle_home_right_0</c> is called <c>frost_castle_home_right_0</c>.
/// </summary>
public sealed class MapSkinData : DataAsset
{
    /// <summary>The default skin, whose sprites have no prefix. Other skins use them wherever they have no variant.</summary>
    public const string Common = "fords";

    private AssetsByPrefix<Sprite>? _sprites;

    /// <summary>The colour of the water around the battlefield.</summary>
    [Authored]
    public Color Water { get; init; }

    /// <summary>The skin's own terrain sprites. Empty for the default skin and for skins that have not been drawn yet.</summary>
    public IReadOnlyList<Sprite> TerrainSprites { get; private set; } = [];

    /// <summary>An effect over the whole battlefield, such as falling snow, or null.</summary>
    public Template? VisualPrefab { get; internal set; }

    internal AssetsByPrefix<Sprite> Sprites
    {
        set
        {
            _sprites = value;
            TerrainSprites = [.. Enumerable.Range(0, int.MaxValue).Select(i => value.Find($"terrain_{i}")).TakeWhile(static sprite => sprite != null)!];
        }
    }

    /// <summary>Returns the skin's variant of a sprite, or the given sprite if there is none.</summary>
    public Sprite GetVariant(Sprite sprite) => _sprites?.Find(sprite.Name) ?? sprite;
}
