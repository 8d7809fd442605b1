/*
 * Searches for an opponent through MatchmakingClient and ends either in a battle or back on the
 * home page. OnPresent subscribes to the client and then requests a match; the answer is an online
 * match, an offline match against a bot, or an error. Both kinds of match go through StartBattle,
 * which creates the gameplay, sets _found and presents the battle. Cancelling, errors and pausing
 * lead to ReturnHome instead. Since answers can arrive late or in any order, the ways out check
 * IsOver first, so that only the first outcome counts.
 */
using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Game;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Gameplay;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Home;

/// <summary>Searches for an opponent and starts the battle.</summary>
/// <param name="notice">A message that the player sees first, or null.</param>
public sealed class MatchmakingViewController(
    Template template,
    SceneWireframe wireframe,
    MatchmakingClient client,
    BattleResultProcessor battleResults,
    BattleFactories battles,
    PlayerCache player,
    string? notice = null)
    : RootViewController<MatchmakingView>(template, wireframe)
{
    /// <summary>
    /// Seconds added to the estimate from the servers: an estimate of 12 starts the countdown at
    /// 15.
    /// </summary>
    private const float OfflineMatchDelay = 3;
    private const float CancelDelay = 5;
    /// <summary>
    /// Goes to the analytics only; the player sees the general failure message.
    /// </summary>
    private const string ImpossibleMatch = "impossible";
    private const string Failure = "Failed to find match. Please try again in a few seconds.";

    /// <summary>
    /// Blocks a second cancel request while the first is unanswered. It does not block a match, so
    /// one that arrives in the meantime still starts, and the late answer then finds the search
    /// over.
    /// </summary>
    private bool _canceling;
    private bool _found;

    /// <summary>Whether the result of the search no longer matters. Responses may arrive long after the player has left.</summary>
    private bool IsOver => _found || CancellationToken.IsCancellationRequested;

    /// <summary>
    /// Pausing gives up the search, but has no effect once a battle has been found.
    /// </summary>
    public override void OnPauseChanged(bool pause)
    {
        if (pause)
            Abort();
    }

    protected override void OnPresent()
    {
        View.CancelButtonAction += Cancel;
        View.Home.Profile = new Profile(player.Name, player.Locale, player.Score, null!);
        View.ShowCancel(CancelDelay);
        if (notice != null)
            View.ShowNotice(notice);
        client.OnMatchFound += OnMatchFound;
        client.OnError += OnError;
        client.OnOfflineMatch += OnOfflineMatch;
        // Must be last because it closes the screen immediately if there is no connection.
        client.RequestMatch(estimate => View.EstimatedTime = estimate + OfflineMatchDelay, OnError);
    }

    protected override void OnDismiss()
    {
        client.OnMatchFound -= OnMatchFound;
        client.OnError -= OnError;
        client.OnOfflineMatch -= OnOfflineMatch;
    }

    private void Cancel()
    {
        if (_canceling || IsOver)
            return;
        _canceling = true;
        // The player asked for this, so success returns home without a message. If the servers
        // refuse, the search is ended without them.
        client.Cancel(() => ReturnHome(null), _ => Abort());
    }

    private void OnError(string code)
    {
        // Has an effect only while the search is running, whereas the error is reported in either
        // case.
        Abort();
        Analytics.MatchmakingError(code);
    }

    /// <summary>Ends the search without waiting for the servers.</summary>
    private void Abort()
    {
        if (IsOver)
            return;
        client.Cancel();
        client.ForceCancel();
        ReturnHome(Failure);
    }

    private void ReturnHome(string? message)
    {
        if (IsOver)
            return;
        Wireframe.PresentPageHolder(pageHolder =>
        {
            if (message != null)
                pageHolder?.ShowMessageFeedback(message);
        });
    }

    private void OnMatchFound(MatchmakingResult found) => StartBattle(() =>
    {
        // The whole block runs inside StartBattle's try, so an exception here ends the search with
        // an error instead of leaving the player on this screen.
        var unseen = UnseenBattles.Instance;
        var (token, map, deck) = (found.MatchToken, found.Map, found.HomeProfile.Deck);
        var match = battles.Matches.CreateMulti(map, found.HomeProfile, found.VisitorProfile);
        var networkClient = battles.Networks.CreateClient(found.Url.Host, found.Url.Port, PresentationWorld.Find);
        var gameplay = battles.Gameplays.CreateRemoteGameplay(networkClient, token, match, found.Team);
        // Records the battle because it can now take place without the player.
        unseen.Add(new(player.PublicId, found.MatchId, Bot: null));
        // A battle that never started has no result to wait for, so its record is removed again.
        gameplay.OnFailedToStart += () => unseen.Remove(found.MatchId);
        ForfeitOnExit.Watch(gameplay, View.Host.Application, () =>
        {
            // Changes the wording of a later notice: a defeat is then described as giving up by
            // closing the game.
            unseen.MarkForfeited(found.MatchId);
            var validation = default(GiveUpValidation);
            gameplay.Scheduler.Schedule(default(GiveUpActionData), ref validation);
            // Leaves the battle. The connection stays open until the order to give up has arrived or timed out.
            Wireframe.Destroy();
        });
        gameplay.OnFinished += result => Analytics.FinishMatch(token, map, deck, result);
        Analytics.StartMatch(token, map, deck);
        return gameplay;
    });

    private void OnOfflineMatch(OfflineMatch found) => StartBattle(() =>
    {
        var match = battles.Matches.CreateSingle(found.Arena, found.Player, found.Bot);
        var (map, deck, botDeck) = (match.Map.Key, found.Player.Deck, found.Bot.Deck);
        var gameplay = battles.Gameplays.CreateLocalGameplay(match, found.Reward.GetFor, Team.Home);
        gameplay.FakeConnection = true;
        // Recorded only at the start, and with the bot's name. If the battle log has no result for
        // it, MissedBattleNotices can therefore say that it was cut short, while an online battle
        // without a result gets no notice yet.
        gameplay.OnStart += () => UnseenBattles.Instance.Add(new(player.PublicId, gameplay.Id, found.Bot.Name));
        ForfeitOnExit.Watch(gameplay, View.Host.Application, () =>
        {
            // Before the start and after the end there is no running battle to lose, so no defeat
            // is reported.
            if (gameplay.Status != GameplayStatus.Running)
                return;
            UnseenBattles.Instance.MarkForfeited(gameplay.Id);
            client.EndOfflineMatch(gameplay.Id, match, GameplayResult.Defeat);
        });
        gameplay.OnFinished += result =>
        {
            // Offline battles are decided on this side, so the client has to pass on the result.
            client.EndOfflineMatch(gameplay.Id, match, result);
            BotLevelEstimator.UpdateDifficultyLevel(result);
            Analytics.FinishOfflineMatch(map, deck, botDeck, result);
        };
        Analytics.StartOfflineMatch(map, deck, botDeck);
        return gameplay;
    });

    /// <summary>Starts the battle that was found. The search fails if this version of the game cannot create the battle.</summary>
    private void StartBattle(Func<IGameplay> create)
    {
        if (_found)
            return;
        IGameplay gameplay;
        try
        {
            gameplay = create();
        }
        catch (Exception error)
        {
            View.Host.Report(error, this);
            // Works only because _found is still false. If it were set before create, Abort would
            // see the search as over and the player would stay on this screen.
            OnError(ImpossibleMatch);
            return;
        }
        // Set before the battle is presented, so that a late error, pause or cancel answer can no
        // longer send the player home.
        _found = true;
        battleResults.BeginBattle(gameplay);
        Wireframe.PresentGameplay(gameplay);
    }
}
