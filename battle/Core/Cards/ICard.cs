using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

/// <summary>A card at the level at which a side brings it into battle.</summary>
public interface ICard
{
    /// <summary>The level that players see; it counts the start that the card's rarity has over common ones.</summary>
    int Level { get; }

    string Key { get; }

    string Name { get; }

    /// <summary>The tier a side must have reached to use the card.</summary>
    Tier RequiredTier { get; }
}

/// <summary>A card made from a kind of card data; it also counts as a card of the more general kinds.</summary>
public interface ICard<out TD> : ICard where TD : CardData
{
    TD CardData { get; }
}

public abstract class BaseCard<TD>(TD cardData, int level) : ICard<TD> where TD : CardData
{
    public TD CardData => cardData;

    public int Level => level;

    public string Key => cardData.Key;

    public string Name => cardData.CardName;

    public virtual Tier RequiredTier => Tier.Tier1;
}
