using Engine;
using Engine.Content;
using Engine.Graphics;

namespace Taloran.Shared.Game.Data;

/// <summary>
/// The look that the maps of an arena share. It has pictures of its own for some things: that of <c>castle_home_right_0</c>
/// in the skin "frost" is called <c>frost_castle_home_right_0</c>.
/// </summary>
public sealed class MapSkinData : DataAsset
{
    /// <summary>The skin whose pictures show whatever another has none of its own for; their names do without a skin's.</summary>
    public const string Common = "fords";

    private AssetsByPrefix<Sprite>? _sprites;

    /// <summary>The water around the fields.</summary>
    [Authored]
    public Color Water { get; init; }

    /// <summary>The pictures of terrains; none where nobody sees battles.</summary>
    public IReadOnlyList<Sprite> TerrainSprites { get; private set; } = [];

    /// <summary>What moves over the fields, like falling snow, or null.</summary>
    public Template? VisualPrefab { get; internal set; }

    /// <summary>All pictures of the skin.</summary>
    internal AssetsByPrefix<Sprite> Sprites
    {
        set
        {
            _sprites = value;
            TerrainSprites = [.. Enumerable.Range(0, int.MaxValue).Select(i => value.Find($"terrain_{i}")).TakeWhile(static sprite => sprite != null)!];
        }
    }

    /// <summary>The skin's own picture of a thing, or the common one.</summary>
    public Sprite GetVariant(Sprite sprite) => _sprites?.Find(sprite.Name) ?? sprite;
}
