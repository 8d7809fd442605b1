/*
 * Builds each client on first access and keeps it in the property's backing field, so later
 * callers share that instance, its state and its event subscribers.
 */
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Factory;

namespace Taloran.Client.Metagame.Client;

/// <summary>Creates the objects that communicate with the servers, each when it is first used.</summary>
/// <param name="restartCallback">Restarts the game. Takes the reason.</param>
public sealed class ClientFactory(
    MetagameClient client,
    AccountConnection connection,
    MetagameClientQueue queue,
    ConfigCollection configs,
    CacheCollection caches,
    ProfileFactory profileFactory,
    Action<string> restartCallback)
{
    public LoginClient LoginClient => field ??= new LoginClient(queue);

    /// <summary>
    /// The kept instance holds loaded documents in memory, so a later sign-in with unchanged hashes
    /// needs no download.
    /// </summary>
    public ConfigClient ConfigClient => field ??= new ConfigClient(client);

    public PlayerClient PlayerClient => field ??= new PlayerClient(queue, caches.PlayerCache, caches.HistoryCache);

    public SyncClient SyncClient => field ??= new SyncClient(queue, caches.PlayerCache, restartCallback);

    /// <summary>
    /// Creation reads the stored bot battle result and ignores it unless its profile id equals the
    /// player's id at that moment, so first access belongs after sign-in has settled the id.
    /// </summary>
    public MatchmakingClient MatchmakingClient => field ??= new MatchmakingClient(client, connection, queue, caches.PlayerCache, profileFactory);

    public BattleResultProcessor BattleResultProcessor => field ??= new BattleResultProcessor(client, caches, configs.ChestConfig, connection);

    public RankingClient RankingClient => field ??= new RankingClient(queue, caches.RankingCache);

    public CardCollectionClient CardCollectionClient => field ??= new CardCollectionClient(queue, caches);

    /// <summary>
    /// ChestConfig is read from the collection once, at first access, not at each use of this
    /// property.
    /// </summary>
    public ChestClient ChestClient => field ??= new ChestClient(queue, caches, configs.ChestConfig);

    public StoreClient StoreClient => field ??= new StoreClient(queue, caches);

    public AsyncRequester AsyncRequester => field ??= new AsyncRequester(this, caches.PlayerCache);
}
