using Taloran.Client.Metagame.Config;
using Player = Taloran.Client.Metagame.Model.Player;

namespace Taloran.Client.Metagame.Cache;

/// <summary>All that the client knows of its player. The caches stay the same objects for as long as the game runs.</summary>
/// <param name="configs">What the caches read prices and limits from; it may be filled later.</param>
public sealed class CacheCollection(Player player, ConfigCollection configs)
{
    public Player Player { get; } = player;

    public PlayerCache PlayerCache { get; } = new(player, configs.PlayerConfig);

    public TutorialCache TutorialCache { get; } = new();

    public RankingCache RankingCache { get; } = new();

    public LeagueCache LeagueCache => field ??= new LeagueCache(PlayerCache);

    public CardCollectionCache CollectionCache { get; } = new(configs.CardCollectionConfig, configs.PlayerConfig);

    public ChestCache ChestCache { get; } = new(configs.ChestConfig);

    public StoreCache StoreCache { get; } = new();

    public MatchHistoryCache HistoryCache { get; } = new();

    public PiggyBankCache PiggyBankCache { get; } = new(configs.PiggyBankConfig);

    /// <summary>Lets all screens draw themselves anew.</summary>
    public void NotifyAll()
    {
        foreach (var cache in (MetagameCache[])[PlayerCache, TutorialCache, RankingCache, CollectionCache, ChestCache, StoreCache, HistoryCache, LeagueCache, PiggyBankCache])
            cache.NotifyObservers();
    }
}
