using Taloran.Art.Interface.Drawing;

namespace Taloran.Art.Interface;

/// <summary>The rarity of a card, and its colours throughout the interface.</summary>
/// <param name="Sky">The colour behind the figure on a card.</param>
/// <param name="Dusk">The darker colour at the edge of a card's background.</param>
public sealed record Rarity(string Name, Tone Colour, Tone Sky, Tone Dusk)
{
    public static readonly Rarity Common = new("common", "#9FB2C1", "#D3E2EC", "#8FA9BC");
    public static readonly Rarity Rare = new("rare", "#F2A13A", "#FFE0A0", "#EE9A3A");
    public static readonly Rarity Epic = new("epic", "#A259E6", "#E2C2FF", "#8F4AD6");
    public static readonly Rarity Legendary = new("legendary", "#35C7B5", "#C5FFF3", "#2FAF9F");

    public static readonly Rarity[] All = [Common, Rare, Epic, Legendary];
}
