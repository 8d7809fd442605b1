/*
 * Tints two images alike, from a given colour or one looked up by rarity.
 */
using Engine;
using Engine.Content;
using Engine.Interface;
using Taloran.Client.Data;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Common;

/// <summary>The light behind a prize, in the prize's colour.</summary>
public sealed class PrizeLight : Element
{
    [Authored]
    private Image _rays = null!;

    [Authored]
    private Image _glow = null!;

    /// <summary>
    /// The rarity must have an entry, as the result is used unchecked.
    /// </summary>
    public void Shine(CardRarity rarity) => Shine(ClientDatasets.Instance.Rarities.Find(rarity)!.Color);

    /// <summary>
    /// Each image keeps its own opacity.
    /// </summary>
    public void Shine(Color color) => (_rays.Color, _glow.Color) = (color.WithAlpha(_rays.Color.A), color.WithAlpha(_glow.Color.A));
}
