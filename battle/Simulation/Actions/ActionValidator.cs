/*
 * Decides whether a team's request may be carried out, by looking up what it names in the entity
 * dataset, the path finder and the state. Requests that cannot be resolved end in BadFormat;
 * builds and upgrades then go through the rules of the game and stop at the first one broken, so a
 * result names one reason even if several apply. Building is split in two: ValidateBuild resolves
 * the names and the team's entities, and DoBuildValidation applies the rules to them.
 */
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Actions;

/// <summary>Validates actions against the rules of the match and the current state of the battle.</summary>
public class ActionValidator(EntityDataset entityDataset, State state, PathFinder finder, RulesData rules) : IActionValidator
{
    // Without a limit, a client could fill the log by sending unknown keys.
    private const int MaxUnknownKeysInLog = 10;

    private int _unknownKeys;

    public virtual MovementValidation ValidateMovement(Team team, MoveActionData data)
    {
        // One troop of another team spoils the whole order; the remaining troops are not moved on
        // their own.
        var bad = data.Ids.Length == 0 || data.Nodes.Length == 0 || state.Get<TroopEntity>(data.Ids).Any(troop => troop.Team != team);
        return new(bad ? MovementValidation.Reason.BadFormat : null);
    }

    public virtual RallyValidation ValidateRally(Team team, RallyActionData data) =>
        new(data.Nodes.Length > 0 ? null : RallyValidation.Reason.BadFormat);

    public virtual CancelRallyValidation ValidateCancelRally(Team team, CancelRallyActionData data) =>
        new(data.Node != null ? null : CancelRallyValidation.Reason.BadFormat);

    public virtual BuildValidation ValidateBuild(Team team, BuildActionData data)
    {
        // The null checks come first because a dictionary lookup with a null key throws. The
        // patterns also ensure that DoBuildValidation receives no null arguments.
        if (data is { Node: not null, Key: not null }
            && Find(data.Key) is BuildingData building
            && finder.Get(data.Node).Terrain is { } terrain && terrain.Exists()
            && state.FindOneByTeam<IHasTier>(team) is { } hasTier
            && state.FindOneByTeam<IHasResources>(team) is { } hasResources
            && HasCard(team, building))
        {
            return DoBuildValidation(team, building, hasResources, terrain, hasTier);
        }
        return new BuildValidation { Result = BuildValidation.Reason.BadFormat };
    }

    public virtual GiveUpValidation ValidateGiveUp(Team team, GiveUpActionData data) => default;

    public virtual TierUpgradeValidation ValidateTierUpgrade(Team team, TierUpgradeActionData data)
    {
        if (state.FindOneByTeam<IHasTier>(team) is not { } hasTier || state.FindOneByTeam<IHasResources>(team) is not { } hasResources)
            return new(TierUpgradeValidation.Reason.BadFormat);
        if (hasTier.UpgradingTier())
            return new(TierUpgradeValidation.Reason.AlreadyInProgress);
        if (hasTier.MaxedTier())
            return new(TierUpgradeValidation.Reason.ReachedMaxTier);
        var missing = hasResources.GetMissingResource(hasTier.TierUpgradeCost);
        return new(missing == null ? null : TierUpgradeValidation.Reason.NotEnoughResources, missing);
    }

    public virtual LevelUpgradeValidation ValidateLevelUpgrade(Team team, LevelUpgradeActionData data)
    {
        // The id comes from the request, so it may belong to nothing upgradable or to the other
        // team; both are refused alike.
        if (state.FindOneByTeam<IHasResources>(team) is not { } hasResources
            || state.Get<IUpgradable>(data.Id) is not { } upgradable
            || upgradable.Team != team)
        {
            return new(LevelUpgradeValidation.Reason.BadFormat);
        }
        if (upgradable.MaxedLevel())
            return new(LevelUpgradeValidation.Reason.ReachedMaxLevel);
        var missing = hasResources.GetMissingResource(upgradable.UpgradeCost);
        return new(missing == null ? null : LevelUpgradeValidation.Reason.NotEnoughResources, missing);
    }

    public virtual SpawnValidation ValidateSpawn(Team team, SpawnActionData data)
    {
        // Only troops are held against the deck. HasCard also compares the SpawnEntity of barrack
        // cards, so a troop passes if a barrack in the deck spawns it.
        var good = data is { Key: not null, Node: not null, Amount: > 0 }
            && (Find(data.Key) is not TroopData troop || HasCard(team, troop));
        return new(good ? null : SpawnValidation.Reason.BadFormat);
    }

    public virtual SendMessageValidation ValidateSendMessage(Team team, SendMessageActionData data)
    {
        // An enum variable can hold any number of its underlying type, so IsDefined turns away
        // values without a named message.
        var good = state.FindOneByTeam<IMessenger>(team) != null && Enum.IsDefined(data.Message);
        return new(good ? null : SendMessageValidation.Reason.BadFormat);
    }

    /// <summary>Validates a build order after its terrain, building and team have been found.</summary>
    protected virtual BuildValidation DoBuildValidation(
        Team team, BuildingData data, IHasResources hasResources, TerrainEntity terrain, IHasTier hasTier)
    {
        // Serves as the template for the results below: each refusal is a copy with a reason
        // added, and the unchanged record means valid, since its Result is null.
        var valid = new BuildValidation { BuildingData = data, Terrain = terrain };
        // Control alone is not enough: while ConquestTime is above 0, even the controlling team
        // cannot build.
        if (terrain.ControllingTeam != team || terrain.ConquestTime > 0)
            return valid with { Result = BuildValidation.Reason.NotControlled };
        if (!hasTier.HasTier(data.RequiredTier))
            return valid with { Result = BuildValidation.Reason.TierLocked, RequiredTier = data.RequiredTier };
        // A building with a static offset skips the slot check, so used-up slots do not prevent
        // it.
        if (!data.HasStaticOffset && terrain.HasUsedAllSlots())
            return valid with { Result = BuildValidation.Reason.MaxSlotsReached, MaxSlots = terrain.SlotsCount };
        if (terrain.HasReachedMaxLimitOf(data))
            return valid with { Result = BuildValidation.Reason.MaxTypeReached, MaxPerType = data.Limit };
        if (data is CollectorData collector && !terrain.HasResource(collector.CollectionResource.Type))
            return valid with { Result = BuildValidation.Reason.NoResourceToCollect, RequestedResource = collector.CollectionResource };
        // Includes the units the barrack would add: with a cap of 100 and 96 units, a SpawnAmount
        // of 4 gives 100 and passes, while 5 gives 101 and is refused.
        if (data is BarrackData barrack && state.CountUnits(team) + barrack.SpawnAmount > (long)rules.SpawnCap)
            return valid with { Result = BuildValidation.Reason.MaxUnitsReached, MaxUnits = rules.SpawnCap };
        if (hasResources.GetMissingResource(data.Cost) is { } missing)
            return valid with { Result = BuildValidation.Reason.NotEnoughResources, MissingResource = missing };
        return valid;
    }

    /// <summary>
    /// Known keys leave the counter alone. The first 10 failed lookups go on to entityDataset.Find,
    /// and from the 11th on the result is null without that call. Repeating the same unknown key
    /// counts again.
    /// </summary>
    private EntityData? Find(string key) =>
        entityDataset.Map.TryGetValue(key, out var data) ? data : ++_unknownKeys <= MaxUnknownKeysInLog ? entityDataset.Find(key) : null;

    // If the deck is unknown, accepts every card. The simulation knows the deck and validates the action again.
    private bool HasCard(Team team, EntityData data) =>
        state.FindPlayer(team)?.Profile?.Deck is not { } deck
        || deck.BuildingCards.Any(card => card.CardData.Data == data || (card.CardData.Data as BarrackData)?.SpawnEntity == data);
}
