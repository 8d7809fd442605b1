using Taloran.Client.Game.Controllers;
using Taloran.Client.Game.Input;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

// Tells the player why an order was refused, and shows what stands in its way. A screen may answer each reason in its own way.
public abstract partial class BaseGameplayViewController
{
    private const float NoticeTime = 1;

    protected virtual void HandleMovementError(MovementValidation refusal) => Tell("Failed to move.");

    protected virtual void HandleRallyError(RallyValidation refusal) => Tell("Failed to rally.");

    protected virtual void HandleCancelRallyError(CancelRallyValidation refusal) => Tell("Failed to cancel rally.");

    protected virtual void HandleGiveUpError(GiveUpValidation refusal) => Tell("Failed to give up.");

    protected virtual void HandleBuildError(BuildValidation refusal)
    {
        switch (refusal.Result)
        {
            case BuildValidation.Reason.Forbidden:
                break;
            case BuildValidation.Reason.NotControlled:
                HandleTerritoryLost(refusal.Terrain!);
                break;
            case BuildValidation.Reason.MaxTypeReached:
                HandleMaxBuildingsOfTypePerTerrain(refusal.BuildingData!, refusal.Terrain!, refusal.MaxPerType);
                break;
            case BuildValidation.Reason.MaxSlotsReached:
                HandleMaxBuildingsPerTerrain(refusal.Terrain!, refusal.MaxSlots);
                break;
            case BuildValidation.Reason.MaxUnitsReached:
                HandleMaxUnits(refusal.MaxUnits);
                break;
            case BuildValidation.Reason.NoResourceToCollect:
                HandleInvalidCollector(refusal.RequestedResource.Type);
                break;
            case BuildValidation.Reason.TierLocked:
                HandleLockedTier(refusal.RequiredTier);
                break;
            default:
                TellMissing(refusal.MissingResource, "Failed to build.");
                break;
        }
    }

    protected virtual void HandleTierUpgradeError(TierUpgradeValidation refusal)
    {
        switch (refusal.Result)
        {
            case TierUpgradeValidation.Reason.AlreadyInProgress:
                HandleTierUpgradeInProgress();
                break;
            case TierUpgradeValidation.Reason.ReachedMaxTier:
                HandleMaxedTier();
                break;
            default:
                TellMissing(refusal.MissingResource, "Failed to upgrade.");
                break;
        }
    }

    protected virtual void HandleLevelUpgradeError(LevelUpgradeValidation refusal)
    {
        if (refusal.Result == LevelUpgradeValidation.Reason.ReachedMaxLevel)
            HandleMaxLevel();
        else
            TellMissing(refusal.MissingResource, "Failed to add worker.");
    }

    protected virtual void HandleTerritoryLost(TerrainEntity terrain) => Tell("Territory lost.");

    protected virtual void HandleMaxBuildingsOfTypePerTerrain(BuildingData data, TerrainEntity terrain, int limit)
    {
        Tell($"Max {limit} per terrain.");
        Highlight(terrain.FindBuildings(data));
    }

    protected virtual void HandleMaxBuildingsPerTerrain(TerrainEntity terrain, int limit)
    {
        Tell($"Max {limit} buildings per terrain.");
        Highlight(terrain.FindBuildings());
    }

    protected virtual void HandleMaxUnits(int limit)
    {
        Tell($"Max units reached ({limit}).");
        Highlight(gameplay.State.Get<ISpawner>());
        View.HighlightUnitCounter();
    }

    protected virtual void HandleInvalidCollector(ResourceType type) =>
        Tell(Enum.IsDefined(type) ? $"No {type} to collect here." : "No resources to collect here.");

    protected virtual void HandleLockedTier(Tier tier)
    {
        Tell($"Upgrade to Tier {(int)tier} to build.");
        View.HighlightTier();
    }

    protected virtual void HandleTierUpgradeInProgress() => Tell("Tier upgrade already in progress.");

    protected virtual void HandleMaxedTier() => Tell("Max tier reached.");

    protected virtual void HandleMaxLevel() => Tell("Max workers reached.");

    protected virtual void HandleNotEnoughResources(MissingResource missing)
    {
        var (current, required) = (missing.Current, missing.Required);
        Tell($"Not enough {(Enum.IsDefined(required.Type) ? $"{required.Type}" : "resources")} {current.Amount}/{required.Amount}.");
        View.HighlightGoldError();
    }

    private void ListenRefusals(IInputController controller)
    {
        controller.OnBuildError += HandleBuildError;
        controller.OnMovementError += HandleMovementError;
        controller.OnRallyError += HandleRallyError;
        controller.OnCancelRallyError += HandleCancelRallyError;
        controller.OnGiveUpError += HandleGiveUpError;
        controller.OnTierUpgradeError += HandleTierUpgradeError;
        controller.OnLevelUpgradeError += HandleLevelUpgradeError;
    }

    private void TellMissing(MissingResource? missing, string otherwise)
    {
        if (missing is { } known)
            HandleNotEnoughResources(known);
        else
            Tell(otherwise);
    }

    private void Tell(string reason) => View.ShowErrorMessage(reason, NoticeTime);

    private static void Highlight(IEnumerable<IEntity> entities)
    {
        foreach (var highlight in entities.GetAllComponents<HighlightController>())
            highlight.Highlight();
    }
}
