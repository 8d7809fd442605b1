using Engine.Content;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Gameplay;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample.Game;

/// <summary>Shows a battle of the sandbox. It brings no rewards and always leads back to the sandbox.</summary>
public sealed class SampleGameplayViewController(
    Template viewTemplate,
    IGameplay gameplay,
    Func<ResultsViewController> resultsViewConstructor,
    Func<GenericPopupViewController> popupViewConstructor)
    : BaseGameplayViewController(viewTemplate, null, gameplay, resultsViewConstructor, popupViewConstructor)
{
    /// <summary>Raised when the player leaves, or if the battle could not start.</summary>
    public event Action? LeaveAction;

    /// <summary>Lets the battle continue while the window is minimised so that developers can use other programs.</summary>
    public override void OnPauseChanged(bool pause)
    {
    }

    protected override void OnStarted()
    {
        base.OnStarted();
        View.DebugVisible = true;
        View.ShowCommand();
        View.ShowIntroduction("WAR TIME!");
    }

    protected override void OnResult(GameplayResult result)
    {
        base.OnResult(result);
        ResultsViewController!.SetupReward(null, null, null, slotsFull: false, null, null);
    }

    protected override void OnRewardReceived(Reward? reward)
    {
    }

    protected override void LeaveWithMessage(string? message) => LeaveAction?.Invoke();
}
