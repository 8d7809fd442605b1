/*
 * Ties each building card to the data of what it constructs and works out its sort order from that
 * data. Each subclass authors its building in a typed property under the key "data" and hands it
 * to the base class as Data, which Order reads for tier and cost. The default references are built
 * from the card's own name, so cards and buildings have to follow the same naming pattern.
 */
using Engine.Content;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>A card that lets a team construct a building.</summary>
public abstract class BuildingCardData : CardData
{
    public abstract BuildingData Data { get; }

    /// <summary>Sorts by tier, then by the resource that the building costs, then by price.</summary>
    public override int Order => 10000 * (int)Data.RequiredTier + 100 * (int)Data.Cost.Type + Data.Cost.Amount;

    /// <summary>
    /// None has to be set explicitly, because the enum's default value 0 is Common. It is accepted
    /// for excluded cards.
    /// </summary>
    public override IEnumerable<(string Key, string Problem)> FindMistakes() =>
        CardRarity == CardRarity.None && !Exclude ? [("cardRarity", "must be Common, Rare, Epic or Legendary, because players can own the card.")] : [];
}

public sealed class BarrackCardData : BuildingCardData
{
    [Authored(Key = "data")]
    public required BarrackData BarrackData { get; init; }

    public override BuildingData Data => BarrackData;

    public override bool Selectable => !Exclude;

    /// <summary>
    /// Taken from the troop that the barrack produces, so it need not be Building.
    /// </summary>
    public override EntityClass CardClass => BarrackData.SpawnEntity.EntityClass;

    /// <summary>
    /// A PascalCaseName of "Archer" gives "ArcherBarrackData", and a BarrackData of that name in
    /// turn defaults to "ArcherTroopData".
    /// </summary>
    protected override string? GetDefaultReference(string key) => key == "data" ? PascalCaseName + nameof(BarrackData) : null;
}

public sealed class TowerCardData : BuildingCardData
{
    [Authored(Key = "data")]
    public required TowerData TowerData { get; init; }

    public override BuildingData Data => TowerData;

    public override bool Selectable => true;

    public override EntityClass CardClass => EntityClass.Building;

    protected override string? GetDefaultReference(string key) => key == "data" ? PascalCaseName + nameof(TowerData) : null;
}

/// <summary>A card that is part of every deck, so players do not choose it.</summary>
public sealed class CollectorCardData : BuildingCardData
{
    [Authored(Key = "data")]
    public required CollectorData CollectorData { get; init; }

    public override BuildingData Data => CollectorData;

    public override bool Selectable => false;

    public override EntityClass CardClass => EntityClass.Building;

    public override int Order => -1;

    protected override string? GetDefaultReference(string key) => key == "data" ? PascalCaseName + nameof(CollectorData) : null;
}
