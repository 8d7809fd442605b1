using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>What all players' copies of a card have in common.</summary>
public abstract class CardData : DataAsset
{
    /// <summary>The name by which decks and the collection speak of the card.</summary>
    public string Key => Name;

    public string CardName { get; init; } = null!;

    public string CardDescription { get; init; } = "";

    public CardRarity CardRarity { get; init; }

    /// <summary>What the card shows; null for cards without a picture, and where no pictures are loaded.</summary>
    public Sprite? Frame { get; internal set; }

    /// <summary>What the card shows while it cannot be used.</summary>
    public Sprite? InactiveFrame { get; internal set; }

    /// <summary>Whether the player is not shown the card.</summary>
    public bool Exclude { get; init; }

    /// <summary>Whether players can put the card into a deck themselves.</summary>
    public abstract bool Selectable { get; }

    public abstract EntityClass CardClass { get; }

    /// <summary>The place among other cards when they are shown.</summary>
    public virtual int Order => 0;
}

/// <summary>The one card that gives a side its castle and the castle's walls.</summary>
public sealed class CastleCardData : CardData
{
    public CastleData Data { get; init; } = null!;

    public CastleWallData WallData { get; init; } = null!;

    public override bool Selectable => false;

    public override EntityClass CardClass => EntityClass.Building;
}
