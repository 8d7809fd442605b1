using Taloran.Client.Game.Controllers;
using Taloran.Client.Game.Input;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

// Tells the player why an order was rejected and highlights the cause. Subclasses can override the response to each reason.
public abstract partial class BaseGameplayViewController
{
    private const float NoticeTime = 1;

    protected virtual void HandleMovementError(MovementValidation validation) => ShowError("Failed to move.");

    protected virtual void HandleRallyError(RallyValidation validation) => ShowError("Failed to rally.");

    protected virtual void HandleCancelRallyError(CancelRallyValidation validation) => ShowError("Failed to cancel rally.");

    protected virtual void HandleGiveUpError(GiveUpValidation validation) => ShowError("Failed to give up.");

    protected virtual void HandleBuildError(BuildValidation validation)
    {
        switch (validation.Result)
        {
            case BuildValidation.Reason.Forbidden:
                break;
            case BuildValidation.Reason.NotControlled:
                HandleTerritoryLost(validation.Terrain!);
                break;
            case BuildValidation.Reason.MaxTypeReached:
                HandleMaxBuildingsOfTypePerTerrain(validation.BuildingData!, validation.Terrain!, validation.MaxPerType);
                break;
            case BuildValidation.Reason.MaxSlotsReached:
                HandleMaxBuildingsPerTerrain(validation.Terrain!, validation.MaxSlots);
                break;
            case BuildValidation.Reason.MaxUnitsReached:
                HandleMaxUnits(validation.MaxUnits);
                break;
            case BuildValidation.Reason.NoResourceToCollect:
                HandleInvalidCollector(validation.RequestedResource.Type);
                break;
            case BuildValidation.Reason.TierLocked:
                HandleLockedTier(validation.RequiredTier);
                break;
            default:
                ShowBuildingError(validation.MissingResource, "Failed to build.");
                break;
        }
    }

    protected virtual void HandleTierUpgradeError(TierUpgradeValidation validation)
    {
        switch (validation.Result)
        {
            case TierUpgradeValidation.Reason.AlreadyInProgress:
                HandleTierUpgradeInProgress();
                break;
            case TierUpgradeValidation.Reason.ReachedMaxTier:
                HandleMaxedTier();
                break;
            default:
                ShowBuildingError(validation.MissingResource, "Failed to upgrade.");
                break;
        }
    }

    protected virtual void HandleLevelUpgradeError(LevelUpgradeValidation validation)
    {
        if (validation.Result == LevelUpgradeValidation.Reason.ReachedMaxLevel)
            HandleMaxLevel();
        else
            ShowBuildingError(validation.MissingResource, "Failed to add worker.");
    }

    protected virtual void HandleTerritoryLost(TerrainEntity terrain) => ShowError("Territory lost.");

    protected virtual void HandleMaxBuildingsOfTypePerTerrain(BuildingData data, TerrainEntity terrain, int limit)
    {
        ShowError($"Max {limit} per terrain.");
        Highlight(terrain.FindBuildings(data));
    }

    protected virtual void HandleMaxBuildingsPerTerrain(TerrainEntity terrain, int limit)
    {
        ShowError($"Max {limit} buildings per terrain.");
        Highlight(terrain.FindBuildings());
    }

    protected virtual void HandleMaxUnits(int limit)
    {
        ShowError($"Max units reached ({limit}).");
        Highlight(gameplay.State.Get<ISpawner>());
        View.HighlightUnitCounter();
    }

    protected virtual void HandleInvalidCollector(ResourceType type) =>
        ShowError(Enum.IsDefined(type) ? $"No {type} to collect here." : "No resources to collect here.");

    protected virtual void HandleLockedTier(Tier tier)
    {
        ShowError($"Upgrade to Tier {(int)tier} to build.");
        View.HighlightTier();
    }

    protected virtual void HandleTierUpgradeInProgress() => ShowError("Tier upgrade already in progress.");

    protected virtual void HandleMaxedTier() => ShowError("Max tier reached.");

    protected virtual void HandleMaxLevel() => ShowError("Max workers reached.");

    protected virtual void HandleNotEnoughResources(MissingResource missing)
    {
        var (current, required) = (missing.Current, missing.Required);
        ShowError($"Not enough {(Enum.IsDefined(required.Type) ? $"{required.Type}" : "resources")} {current.Amount}/{required.Amount}.");
        View.HighlightGoldError();
    }

    private void SubscribeToErrors(IInputController controller)
    {
        controller.OnBuildError += HandleBuildError;
        controller.OnMovementError += HandleMovementError;
        controller.OnRallyError += HandleRallyError;
        controller.OnCancelRallyError += HandleCancelRallyError;
        controller.OnGiveUpError += HandleGiveUpError;
        controller.OnTierUpgradeError += HandleTierUpgradeError;
        controller.OnLevelUpgradeError += HandleLevelUpgradeError;
    }

    private void ShowBuildingError(MissingResource? missing, string fallback)
    {
        if (missing is { } known)
            HandleNotEnoughResources(known);
        else
            ShowError(fallback);
    }

    private void ShowError(string reason) => View.ShowErrorMessage(reason, NoticeTime);

    private static void Highlight(IEnumerable<IEntity> entities)
    {
        foreach (var highlight in entities.GetAllComponents<HighlightController>())
            highlight.Highlight();
    }
}
