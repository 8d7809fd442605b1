using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

/// <summary>A card at the level that it has in a battle.</summary>
public interface ICard
{
    /// <summary>The level that players see. It includes the <see cref="CardRarities.BaseLevel"/> of the card's rarity.</summary>
    int Level { get; }

    string Key { get; }

    string Name { get; }

    /// <summary>The tier that a team needs to use the card.</summary>
    Tier RequiredTier { get; }
}

/// <summary>A card with its type of data. Covariant, so a tower card is also an <c>ICard&lt;BuildingCardData&gt;</c>.</summary>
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
