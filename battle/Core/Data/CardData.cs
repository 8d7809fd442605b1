using Engine.Content;
using Engine.Graphics;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>The data that all players' copies of a card share.</summary>
public abstract class CardData : DataAsset
{
    /// <summary>The card's id in decks and in the collection.</summary>
    public string Key => Name;

    public string CardName { get; init; } = null!;

    public string CardDescription { get; init; } = "";

    public CardRarity CardRarity { get; init; }

    /// <summary>The card's image. Null if there is none, for example on a server.</summary>
    public Sprite? Frame { get; internal set; }

    /// <summary>The image that is shown while the card cannot be used.</summary>
    public Sprite? InactiveFrame { get; internal set; }

    /// <summary>Whether the card is excluded from players' collections. Tutorial battles can still use it.</summary>
    public bool Exclude { get; init; }

    /// <summary>Whether players who own the card can add it to a deck.</summary>
    public abstract bool Selectable { get; }

    public abstract EntityClass CardClass { get; }

    /// <summary>The sort order among other cards.</summary>
    public virtual int Order => 0;
}

/// <summary>The card for a team's castle and its walls. Every deck has exactly one.</summary>
public sealed class CastleCardData : CardData
{
    public CastleData Data { get; init; } = null!;

    public CastleWallData WallData { get; init; } = null!;

    public override bool Selectable => false;

    public override EntityClass CardClass => EntityClass.Building;
}
