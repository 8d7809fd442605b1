using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>Fills configurations and caches with what the servers know, after every new connection.</summary>
/// <param name="reload">Begins anew with another connection.</param>
public sealed class LoaderClient(ClientFactory clientFactory, CacheCollection caches, ConfigCollection configs, Action reload)
{
    private TaskBarrier? _barrier;

    /// <summary>Loads the documents and lets the player in, who gets an account if they have none.</summary>
    public void Load(Action success, Action failure)
    {
        Abandon();
        AuthenticateResponse state = null!;
        var barrier = _barrier = new TaskBarrier(2, Complete, failure);
        var player = caches.Player;
        LogIn();
        clientFactory.ConfigClient.GetMetagameConfigs(configs, barrier.TaskDone, barrier.TaskFailed);

        void LogIn()
        {
            StoreKit.ExpectAccount(reload);
            if (player.HasServerAccount)
                clientFactory.LoginClient.AuthenticatePlayer(player.AccessToken, reply => Check(reply, Accept), _ => barrier.TaskFailed());
            else
                clientFactory.LoginClient.CreatePlayer(reply => Check(reply, Create), _ => barrier.TaskFailed());
        }

        void Check(AuthenticateResponse reply, Action<AuthenticateResponse> next)
        {
            if (reply is { Player: not null, Stats: not null, PiggyBank: not null })
                next(reply);
            else
                barrier.TaskFailed();
        }

        void Create(AuthenticateResponse reply)
        {
            player.Save(reply.AccessToken, reply.Player.Id);
            Accept(reply);
        }

        void Accept(AuthenticateResponse reply)
        {
            // What such a battle brought is only in the next state.
            if (clientFactory.MatchmakingClient.ReportMissed(LogIn))
                return;
            state = reply;
            barrier.TaskDone();
        }

        void Complete()
        {
            UpdateCaches(state);
            success();
        }
    }

    /// <summary>Forgets a load that is under way: what it still brings is out of date.</summary>
    public void Abandon() => _barrier?.Abandon();

    private void UpdateCaches(AuthenticateResponse state)
    {
        var (player, chests) = (caches.PlayerCache, caches.ChestCache);
        StoreKit.Initialize(player);
        player.UpdateCache(state.Player, state.Stats);
        caches.CollectionCache.UpdateCache(state.Collection, state.Deck);
        chests.UpdateCache(state.ChestHelpers, state.Chests);
        caches.PiggyBankCache.UpdateCache(state.PiggyBank);
        Analytics.PlayerStatus(player.Hard, player.Soft, chests.FreeChests, chests.MatchChests, chests.VictoryChests.Count > 0, chests.VictoryChestHelper);
    }
}
