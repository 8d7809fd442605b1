using Qel;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Fills configurations and caches with what the servers know, each time the player signs in.</summary>
public sealed class LoaderClient(ClientFactory clientFactory, MetagameClientQueue queue, CacheCollection caches, ConfigCollection configs, AccountConnection connection)
{
    private TaskBarrier? _barrier;

    /// <summary>Loads the documents and lets the player in, who gets an account if they have none.</summary>
    public void Load(Action success, Action failure)
    {
        AuthenticateResponse state = null!;
        var request = 0L;
        var barrier = CreateBarrier(tasks: 3);
        LogIn(barrier);
        // What players wait for is judged by the servers' clock, which may be another than at the last sign-in.
        AppDateTime.Renew(barrier.TaskDone);
        clientFactory.ConfigClient.GetMetagameConfigs(configs, barrier.TaskDone, barrier.TaskFailed);

        TaskBarrier CreateBarrier(int tasks)
        {
            Cancel();
            return _barrier = new TaskBarrier(tasks, Complete, failure);
        }

        void LogIn(TaskBarrier barrier)
        {
            StoreKit.PrepareForAccountLoad(connection);
            if (caches.Player.HasServerAccount)
                clientFactory.LoginClient.AuthenticatePlayer(caches.Player.AccessToken, reply => OnSignedIn(reply, barrier), _ => barrier.TaskFailed());
            else
                clientFactory.LoginClient.CreatePlayer(reply => OnSignedIn(reply, barrier), _ => barrier.TaskFailed());
            request = queue.LatestRequestId;
        }

        void OnSignedIn(AuthenticateResponse reply, TaskBarrier barrier)
        {
            if (reply is not { Player: not null, Stats: not null, PiggyBank: not null })
            {
                barrier.TaskFailed();
                return;
            }
            // Also another one than before: servers that lost a player, or went back to a backup, make a new one for the same token.
            if (caches.Player.PublicId != reply.Player.Id)
                caches.Player.Save(reply.AccessToken, reply.Player.Id);
            state = reply;
            barrier.TaskDone();
        }

        void Complete()
        {
            // Loads again when a missed battle is only reported now, whose reward is in the next state.
            if (clientFactory.MatchmakingClient.ReportPendingResult(() => LogIn(CreateBarrier(tasks: 1))))
                return;
            // A race: requests since then may have changed the account.
            if (request != queue.LatestRequestId)
            {
                LogIn(CreateBarrier(tasks: 1));
                return;
            }
            UpdateCaches(state);
            success();
        }
    }

    /// <summary>Abandons a load that is under way: its answers are out of date.</summary>
    public void Cancel()
    {
        _barrier?.Cancel();
        _barrier = null;
    }

    private void UpdateCaches(AuthenticateResponse state)
    {
        var (player, chests) = (caches.PlayerCache, caches.ChestCache);
        StoreKit.Initialize(player);
        player.UpdateCache(state.Player, state.Stats);
        caches.CollectionCache.UpdateCache(state.Collection, state.Deck);
        chests.UpdateCache(state.ChestHelpers, state.Chests);
        caches.PiggyBankCache.UpdateCache(state.PiggyBank);
        // The line may have dropped before the answer: what was in it is in the account.
        if (state.OpenedSeason != 0 && state.OpenedSeason == LeagueCache.PrizeSeason)
            LeagueCache.ClearPrize();
        // Servers that do not tell let everybody meet.
        caches.DifferentBattlesChecksum = state.Battles.Length == 0 || state.Battles == UnknownContentFilter.KnownContent.Battles ? null : state.Battles;
        caches.RecoverTutorial();
        Analytics.PlayerStatus(player.Hard, player.Soft, chests.FreeChests, chests.MatchChests, chests.VictoryChests.Count > 0, chests.VictoryChestHelper);
    }
}
