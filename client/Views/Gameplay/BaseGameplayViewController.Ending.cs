using Engine.Loop;
using Taloran.Client.Game.Controllers;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Gameplay;

// Shows how a battle has ended, and then the popup with the result and the reward.
public abstract partial class BaseGameplayViewController
{
    private const float ResultDelay = 2;
    private const float CastleFallDelay = 0.5f;
    private const float TallyTime = 4;
    private const float TallyGrowth = 1;
    private const float TallyHighlightDelay = 1;

    /// <summary>The popup with the result, or null until it is shown.</summary>
    protected ResultsViewController? ResultsViewController { get; private set; }

    protected virtual void OnResult(GameplayResult result)
    {
        ResultsViewController = resultsViewConstructor();
        ResultsViewController.OnMenuAction += Leave;
        ResultsViewController.SetupResult(result);
        ResultsViewController.PresentOver(this);
    }

    /// <summary>Called when the result is shown and the reward is known. The reward is null if there is none.</summary>
    protected abstract void OnRewardReceived(Reward? reward);

    private void OnFinished(GameplayResult result)
    {
        _performance?.Finish(interrupted: false);
        UpdateView();
        View.InputEnabled = false;
        View.Controller.HideMandala();
        ClosePopup();
        gameplay.Presentation.FogOfWar = false;
        gameplay.Presentation.Camera?.RevealFog(ResultDelay);
        var quitter = gameplay.Referee!.QuitterTeam;
        if (quitter == Team.None)
        {
            RunLater(ResultDelay, () => ShowOutcome(result));
            return;
        }
        View.ShowMessage(quitter == Team.Home ? "Surrendered" : "Opponent has given up!", ResultDelay);
        RunLater(CastleFallDelay, () => gameplay.Castle(quitter)?.GetComponent<CastleController>()?.Destroy());
        RunLater(ResultDelay, () => OnResult(result));
    }

    private void ShowOutcome(GameplayResult result)
    {
        if (!gameplay.Referee!.TimedOut)
        {
            OnResult(result);
            return;
        }
        var (text, leaders) = result switch
        {
            GameplayResult.Victory => ("You have more territories than your enemy", new[] { Team.Home }),
            GameplayResult.Defeat => ("Your opponent has more territories than you", [Team.Visitor]),
            _ => ("Both players have the same number of territories", [Team.Home, Team.Visitor]),
        };
        View.ShowCountdownMessage(text, TallyTime, TallyGrowth);
        RunLater(TallyHighlightDelay, () => HighlightTerrains(leaders));
        RunLater(TallyTime, () => OnResult(result));
    }

    private void HighlightTerrains(Team[] teams)
    {
        foreach (var terrain in teams.SelectMany(gameplay.State.FindByTeam<TerrainEntity>).GetAllComponents<TerrainController>())
        {
            terrain.Conquer();
            terrain.Highlight(1, 1.4f);
        }
    }

    private void OnReward(Reward? reward) => ShowReward(reward).Detach();

    private async Task ShowReward(Reward? reward)
    {
        // The reward may arrive before the popup is open.
        await View.Host.Until(() => ResultsViewController != null, CancellationToken);
        OnRewardReceived(reward);
    }

    /// <summary>Runs an action after a delay unless the player has left by then.</summary>
    private void RunLater(float seconds, Action action) => AsyncUtils.DelayAsyncAction(action, seconds, CancellationToken).Detach();
}
