using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

[AuthoredOrder(nameof(StartLevel), nameof(MaxLevel))]
public sealed class CollectorData : BuildingData
{
    /// <summary>The time between two collections at the highest level, in seconds.</summary>
    [Authored, AuthoredRange(0.1, 1000)]
    public float CollectionDuration { get; init; } = 1;

    /// <summary>The income from each collection.</summary>
    [Authored, AuthoredRange(1, int.MaxValue, Property = nameof(Resource.Amount))]
    public Resource CollectionResource { get; init; }

    /// <summary>The number of collections after which the collector is used up. Null means no limit.</summary>
    [AuthoredRange(1, int.MaxValue)]
    public int? CollectionLimit { get; init; }

    [AuthoredRange(1, int.MaxValue)]
    public int StartLevel { get; init; } = 1;

    [AuthoredRange(1, int.MaxValue)]
    public int MaxLevel { get; init; } = 1;

    /// <summary>The price of an upgrade by one level.</summary>
    public Resource UpgradeCost { get; init; }

    public bool UpgradeEnabled { get; init; }

    [Authored]
    public CollectorAttributes BaseAttributes { get; init; } = new();

    /// <summary>How attractive the collector is to troops on their way to it. Each point makes up for one unit of distance.</summary>
    public float AggroWeight { get; init; }

    public override Tier RequiredTier => Tier.Tier1;

    public override Feature[] Features => [];

    public override Feature[] CounterFeatures => [];

    public override IEnumerable<(string Key, string Problem)> FindMistakes()
    {
        foreach (var mistake in base.FindMistakes())
            yield return mistake;
        if (MaxLevel > StartLevel && !UpgradeEnabled)
            yield return ("upgradeEnabled", $"must be true, or collectors can't reach level {MaxLevel}.");
        if (UpgradeEnabled && UpgradeCost.Amount <= 0)
            yield return ("upgradeCost.amount", "must be above 0.");
    }

    protected override bool IsValidPrefab(Template template) => template.Has<CollectorEntity>();
}

public sealed record CollectorAttributes
{
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int MaxHealth { get; init; }

    [Authored, AuthoredRange(0, 100)]
    public float FieldOfView { get; init; }

    /// <summary>Returns the attributes of a card that is stronger by the given factor.</summary>
    public CollectorAttributes Multiply(float factor) => this with { MaxHealth = MaxHealth.Scale(factor) };
}
