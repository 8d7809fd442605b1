using Taloran.Client.Game.Controllers;
using Taloran.Client.Game.Input;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Views.Gameplay;

// Tells the player why an order was refused, and shows what stands in its way.
public abstract partial class BaseGameplayViewController
{
    private const float NoticeTime = 1;

    private void ListenRefusals(IInputController controller)
    {
        controller.OnBuildError += Explain;
        controller.OnMovementError += _ => Tell("Failed to move.");
        controller.OnRallyError += _ => Tell("Failed to rally.");
        controller.OnCancelRallyError += _ => Tell("Failed to cancel rally.");
        controller.OnGiveUpError += _ => Tell("Failed to give up.");
        controller.OnTierUpgradeError += Explain;
        controller.OnLevelUpgradeError += Explain;
    }

    private void Explain(BuildValidation refusal)
    {
        switch (refusal.Result)
        {
            case BuildValidation.Reason.Forbidden:
                break;
            case BuildValidation.Reason.NotControlled:
                Tell("Territory lost.");
                break;
            case BuildValidation.Reason.MaxTypeReached:
                Tell($"Max {refusal.MaxPerType} per terrain.");
                Highlight(refusal.Terrain!.FindBuildings(refusal.BuildingData!));
                break;
            case BuildValidation.Reason.MaxSlotsReached:
                Tell($"Max {refusal.MaxSlots} buildings per terrain.");
                Highlight(refusal.Terrain!.FindBuildings());
                break;
            case BuildValidation.Reason.MaxUnitsReached:
                Tell($"Max units reached ({refusal.MaxUnits}).");
                Highlight(gameplay.State.Get<ISpawner>());
                View.HighlightUnitCounter();
                break;
            case BuildValidation.Reason.NoResourceToCollect:
                var type = refusal.RequestedResource.Type;
                Tell(Enum.IsDefined(type) ? $"No {type} to collect here." : "No resources to collect here.");
                break;
            case BuildValidation.Reason.TierLocked:
                Tell($"Upgrade to Tier {(int)refusal.RequiredTier} to build.");
                View.HighlightTier();
                break;
            default:
                TellMissing(refusal.MissingResource, "Failed to build.");
                break;
        }
    }

    private void Explain(TierUpgradeValidation refusal)
    {
        switch (refusal.Result)
        {
            case TierUpgradeValidation.Reason.AlreadyInProgress:
                Tell("Tier upgrade already in progress.");
                break;
            case TierUpgradeValidation.Reason.ReachedMaxTier:
                Tell("Max tier reached.");
                break;
            default:
                TellMissing(refusal.MissingResource, "Failed to upgrade.");
                break;
        }
    }

    private void Explain(LevelUpgradeValidation refusal)
    {
        if (refusal.Result == LevelUpgradeValidation.Reason.ReachedMaxLevel)
            Tell("Max workers reached.");
        else
            TellMissing(refusal.MissingResource, "Failed to add worker.");
    }

    private void TellMissing(MissingResource? missing, string otherwise)
    {
        if (missing is not { Current: var current, Required: var required })
        {
            Tell(otherwise);
            return;
        }
        var name = Enum.IsDefined(required.Type) ? $"{required.Type}" : "resources";
        Tell($"Not enough {name} {current.Amount}/{required.Amount}.");
        View.HighlightGoldError();
    }

    private void Tell(string reason) => View.ShowErrorMessage(reason, NoticeTime);

    private static void Highlight(IEnumerable<IEntity> entities)
    {
        foreach (var highlight in entities.GetAllComponents<HighlightController>())
            highlight.Highlight();
    }
}
