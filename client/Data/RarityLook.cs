using Engine;
using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Data;

/// <summary>The colours and images of all rarities. A rarity without its own gets those of common cards.</summary>
public sealed class RarityDataset(IEnumerable<RarityLook> looks)
    : Dataset<CardRarity, RarityLook>(looks, static look => look.Rarity, looks.Single(static look => look.Rarity == CardRarity.Common));

/// <summary>The colour and images that show a card's rarity.</summary>
public sealed class RarityLook : DataAsset
{
    public required CardRarity Rarity { get; init; }

    public required Color Color { get; init; }

    public required Sprite Frame { get; init; }

    public required Sprite LockedFrame { get; init; }

    /// <summary>The frame of a card that is shown without the number of its copies.</summary>
    public required Sprite ShortFrame { get; init; }

    /// <summary>The background of a card's level.</summary>
    public required Sprite Plate { get; init; }

    public required Sprite Back { get; init; }

    /// <summary>The title ribbon of a popup about the card.</summary>
    public required Sprite Ribbon { get; init; }

    /// <summary>The frame of an offer in the store, or of a card in the battle log.</summary>
    public required Sprite Cell { get; init; }

    /// <summary>A small card that represents all cards of the rarity. Not used yet.</summary>
    public required Sprite Icon { get; init; }

    /// <summary>The background of the rarity's name.</summary>
    public required Sprite Pill { get; init; }

    protected override string? GetDefaultReference(string key) => key switch
    {
        "rarity" => Name,
        "frame" => $"frame_{Name}",
        "lockedFrame" => $"frame_{Name}_locked",
        "shortFrame" => $"frame_{Name}_short",
        "plate" => $"level_{Name}",
        "back" => $"card_back_{Name}",
        "ribbon" => $"ribbon_{Name}",
        "cell" => $"cell_{Name}",
        "icon" => $"icon_card_{Name}",
        "pill" => $"pill_{Name}",
        _ => null,
    };
}
