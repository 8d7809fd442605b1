/*
 * Keeps a team's gold, food and research state in synchronized properties, and derives research
 * cost, duration and the highest useful tier from two plain properties, TierUpgrade and Profile.
 * The resource and tier extension methods work on it through its interfaces: AddResource, for
 * example, reads the held amount with GetResource and passes the sum to SetResource. Profile
 * starts as null, so it must be assigned before anything reads the highest tier.
 */
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Entities.Mirrors;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities;

/// <summary>A team's resources and research.</summary>
public sealed class PlayerEntity : Entity, IHasResources, IHasTier, IMessenger
{
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _team = new();
    [SyncProperty] private readonly Property<int> _gold = new();
    [SyncProperty] private readonly Property<int> _food = new();
    [SyncProperty] private readonly Property<Tier> _tier = new();
    [SyncProperty] private readonly Property<Tier> _requestedTier = new();
    [SyncProperty] private readonly Property<float> _tierUpgradeTime = new(FloatInterpolator.Instance);
    [SyncProperty] private readonly TriggerProperty _onTierUpgrade = new();
    [SyncProperty] private readonly TriggerProperty _onTierUpgradeStart = new();
    [SyncProperty] private readonly TriggerProperty<IngameMessage> _onSendMessage = new();

    public Team Team { get => _team.Value; set => _team.Value = value; }

    public int Gold { get => _gold.Value; set => _gold.Value = value; }

    public int Food { get => _food.Value; set => _food.Value = value; }

    public Tier Tier { get => _tier.Value; set => _tier.Value = value; }

    public Tier RequestedTier { get => _requestedTier.Value; set => _requestedTier.Value = value; }

    public float TierUpgradeTime { get => _tierUpgradeTime.Value; set => _tierUpgradeTime.Value = value; }

    public ITrigger OnTierUpgrade => _onTierUpgrade;

    public ITrigger OnTierUpgradeStart => _onTierUpgradeStart;

    public ITrigger<IngameMessage> OnSendMessage => _onSendMessage;

    /// <summary>The price of researching a tier in this match, and the time that it takes.</summary>
    public TierUpgrade TierUpgrade { get; set; }

    /// <summary>The player behind the team, with their deck.</summary>
    public Profile Profile { get; set; } = null!;

    /// <summary>
    /// Read by MaxedTier and NextTier too, so these also need Profile to be set.
    /// </summary>
    public Tier MaxTier => Profile.Deck.MaxTier;

    public float TierUpgradeDuration => TierUpgrade.Duration;

    public Resource TierUpgradeCost => TierUpgrade.Cost;

    public int TroopCount => State.CountByTeam<TroopEntity>(Team);

    public int TerrainCount => State.CountByTeam<TerrainEntity>(Team);

    /// <summary>
    /// Types other than gold and food count as 0 held, so GetMissingResource reports a cost of 50
    /// in such a type as 0 of 50 instead of failing.
    /// </summary>
    public int GetResource(ResourceType type) => type switch
    {
        ResourceType.Gold => Gold,
        ResourceType.Food => Food,
        _ => 0,
    };

    /// <summary>
    /// Stores the amount as given, without a range check; RemoveResource compares the balance
    /// before it calls this. For other types, gold and food stay unchanged.
    /// </summary>
    public bool SetResource(ResourceType type, int amount)
    {
        switch (type)
        {
            case ResourceType.Gold:
                Gold = amount;
                return true;
            case ResourceType.Food:
                Food = amount;
                return true;
            default:
                return false;
        }
    }

    /// <summary>
    /// Both tiers must be reset together: UpgradingTier compares them, and a higher requested tier
    /// would count as research in progress.
    /// </summary>
    public override void ResetState() => Tier = RequestedTier = Tier.Tier1;
}
