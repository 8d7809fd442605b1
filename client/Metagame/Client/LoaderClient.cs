using Qel;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Loads the configurations and the account each time the player signs in.</summary>
public sealed class LoaderClient(
    ClientFactory clientFactory,
    MetagameClientQueue queue,
    CacheCollection caches,
    ConfigCollection configs,
    AccountConnection connection)
{
    private TaskBarrier? _barrier;

    /// <summary>Loads the configurations and signs the player in. Creates an account if there is none.</summary>
    public void Load(Action success, Action failure)
    {
        AuthenticateResponse state = null!;
        var signInRequestId = 0L;
        var barrier = CreateBarrier(tasks: 3);
        LogIn(barrier);
        // Requests the servers' time again. Waiting times depend on it, and it may have been corrected since the last sign-in.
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
            signInRequestId = queue.LatestRequestId;
        }

        void OnSignedIn(AuthenticateResponse reply, TaskBarrier barrier)
        {
            if (reply is not { Player: not null, Stats: not null, PiggyBank: not null })
            {
                barrier.TaskFailed();
                return;
            }
            // The id can change: servers that have lost a player, or were restored from a backup, create a new account for the same token.
            if (caches.Player.PublicId != reply.Player.Id)
                caches.Player.Save(reply.AccessToken, reply.Player.Id);
            state = reply;
            barrier.TaskDone();
        }

        void Complete()
        {
            // If a battle against a bot is only reported now, the account must be loaded again to include its reward.
            if (clientFactory.MatchmakingClient.ReportPendingResult(() => LogIn(CreateBarrier(tasks: 1))))
                return;
            // Loads the account again if later requests may have changed it.
            if (signInRequestId != queue.LatestRequestId)
            {
                LogIn(CreateBarrier(tasks: 1));
                return;
            }
            UpdateCaches(state);
            success();
        }
    }

    /// <summary>Stops loading without calling back. Configurations that are still being downloaded are applied anyway.</summary>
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
        // If the response to opening the prize was lost, the account already includes the prize, but this device would offer it again.
        if (state.OpenedSeason != 0 && state.OpenedSeason == LeagueCache.PrizeSeason)
            LeagueCache.ClearPrize();
        // If the servers send no checksum, the game assumes that their battle data is the same.
        caches.DifferentBattlesChecksum = state.Battles.Length == 0 || state.Battles == UnknownContentFilter.KnownContent.Battles ? null : state.Battles;
        caches.RecoverTutorial();
        Analytics.PlayerStatus(player.Hard, player.Soft, chests.FreeChests, chests.MatchChests, chests.VictoryChests.Count > 0, chests.VictoryChestHelper);
    }
}
