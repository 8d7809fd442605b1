using Engine.Content;
using Engine.Loop;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Rules;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Controls the screen of a battle against a person or a bot and shows the rewards.</summary>
/// <param name="isPractice">Whether there is nothing to win or lose.</param>
public sealed class GameplayViewController(
    Template viewTemplate,
    SceneWireframe wireframe,
    IGameplay gameplay,
    CacheCollection caches,
    ClientFactory clients,
    Func<ResultsViewController> resultsViewConstructor,
    Func<GenericPopupViewController> popupViewConstructor,
    bool isPractice)
    : BaseGameplayViewController(viewTemplate, wireframe, gameplay, resultsViewConstructor, popupViewConstructor)
{
    private const int MatchStatusAnalyticsUpdate = 30;
    private const float LeaveTime = 0.5f;
    private const float PracticeNoticeTime = 3;

    private PlayerCache Player => caches.PlayerCache;

    protected override void SetupView()
    {
        base.SetupView();
        // Practice starts immediately, so the cover would only flash.
        if (!isPractice)
            View.ShowLoading();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        View.Connectivity = Gameplay.Status == GameplayStatus.Running;
        View.Ping = Gameplay.Ping;
    }

    protected override void OnStarted()
    {
        base.OnStarted();
        View.DismissLoading();
        View.ShowCommand();
        View.ShowIntroduction("WAR TIME!");
        if (isPractice)
            View.ShowMessage("Practice earns no trophies.", PracticeNoticeTime);
    }

    protected override void OnRemainingTimeChanged(int time)
    {
        base.OnRemainingTimeChanged(time);
        Gameplay.HealthCheck();
        if (time % MatchStatusAnalyticsUpdate != 0)
            return;
        var home = Gameplay.HomePlayer!;
        Analytics.MatchStatus(Gameplay.Id, Gameplay.Match.Map.Key, home.TroopCount, home.TerrainCount, home.Gold, Gameplay.Ping ?? 0, time);
    }

    // The opponent did not join. Searches for another opponent unless the window is minimised.
    protected override void OnFailedToStart()
    {
        AnalyticsExitMatch("FailedToConnect");
        if (View.Host.Application.IsPaused)
        {
            base.OnFailedToStart();
            return;
        }
        clients.BattleResultProcessor.LeaveBattle();
        Wireframe.PresentMatchmaking("Your opponent didn't show up.");
    }

    protected override void OnDisconnected()
    {
        base.OnDisconnected();
        AnalyticsExitMatch("Disconnected");
    }

    protected override void OnGaveUp() => AnalyticsExitMatch("ClickedToLeave");

    protected override void OnResult(GameplayResult result)
    {
        base.OnResult(result);
        clients.RankingClient.GetTopScores(Leaderboards.Global);
        clients.RankingClient.GetTopScores(Player.Locale);
        clients.PlayerClient.GetMatchHistory();
        if (caches.TutorialCache.CurrentStep == TutorialStep.FirstBattle)
            caches.TutorialCache.CompleteStep(TutorialStep.FirstBattle, null);
    }

    protected override void OnRewardReceived(Reward? reward)
    {
        ForgetBattleWhenSeen().Detach();
        if (reward == null)
        {
            ResultsViewController!.SetupReward(null, null, null, slotsFull: false, null, null);
            return;
        }
        if (reward.Score != 0)
            clients.StoreClient.GetOffers();
        var battleResults = clients.BattleResultProcessor;
        var slotsFull = battleResults.ChestsFull && !string.IsNullOrEmpty(reward.ChestType);
        var chest = battleResults.FindChest(reward)?.ChestData;
        ResultsViewController!.SetupReward(
            reward.Score, reward.SoftCurrency, reward.HardCurrency, slotsFull, chest, reward.Card, reward.Limited);
    }

    /// <summary>Returns to the home page.</summary>
    protected override void LeaveWithMessage(string? message)
    {
        clients.BattleResultProcessor.LeaveBattle();
        Wireframe.PresentLoadProgress(new FakeLoadProgress(LeaveTime), () => Wireframe.PresentPageHolder(pageHolder =>
        {
            if (message != null)
                pageHolder?.ShowMessageFeedback(message);
        }));
    }

    private async Task ForgetBattleWhenSeen()
    {
        var application = View.Host.Application;
        if (application.IsPaused)
            await View.Host.Until(() => !application.IsPaused, CancellationToken);
        UnseenBattles.Instance.Remove(Gameplay.Id);
    }

    private void AnalyticsExitMatch(string reason)
    {
        var deck = Gameplay.HomePlayer == null ? null : Gameplay.Match.GetPlayer(Team.Home).Profile.Deck;
        Analytics.ExitMatch(Gameplay.Id, Gameplay.Match.Map.Key, deck, reason);
    }
}
