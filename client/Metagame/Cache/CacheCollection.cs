using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Rules;
using Player = Taloran.Client.Metagame.Model.Player;

namespace Taloran.Client.Metagame.Cache;

/// <summary>All that the client knows of its player. The caches stay the same objects for as long as the game runs.</summary>
/// <param name="configs">What the caches read prices and limits from; it may be filled later.</param>
public sealed class CacheCollection(Player player, ConfigCollection configs) : IAccount
{
    private readonly ConfigCollection _configs = configs;

    public Player Player { get; } = player;

    public PlayerCache PlayerCache { get; } = new(player, configs.PlayerConfig);

    public TutorialCache TutorialCache { get; } = new();

    public RankingCache RankingCache => field ??= new RankingCache(PlayerCache);

    public LeagueCache LeagueCache => field ??= new LeagueCache(PlayerCache);

    public CardCollectionCache CollectionCache { get; } = new(configs.CardCollectionConfig, configs.PlayerConfig);

    public ChestCache ChestCache { get; } = new(configs.ChestConfig);

    public StoreCache StoreCache { get; } = new(configs.CardCollectionConfig);

    public MatchHistoryCache HistoryCache { get; } = new();

    public PiggyBankCache PiggyBankCache => field ??= new PiggyBankCache(_configs, PlayerCache);

    /// <summary>The checksum of the servers' battles if these are others than the game's, or null. The player then meets nobody there but the computer.</summary>
    public string? DifferentBattlesChecksum { get; set; }

    /// <summary>Leads a new player past the steps that cannot be taken with what there is.</summary>
    public void RecoverTutorial() => TutorialCache.Recover(
        ChestCache.MatchChests.Any(static chest => chest.ChestId == TutorialCache.FirstChest),
        CollectionCache.GameplayDeck.Any(card => card.CanUpgrade && card.UpgradeData!.SoftCost <= PlayerCache.Soft));

    /// <summary>Tells all observers, so that all screens redraw.</summary>
    public void NotifyAll()
    {
        foreach (var cache in (MetagameCache[])[PlayerCache, TutorialCache, RankingCache, CollectionCache, ChestCache, StoreCache, HistoryCache, LeagueCache, PiggyBankCache])
            cache.NotifyObservers();
    }

    int IAccount.Arena => PlayerCache.Arena;

    int IAccount.Soft => PlayerCache.Soft;

    void IAccount.Pay(string currency, int amount)
    {
        if (amount > 0)
            PlayerCache.AddCurrency(currency, -amount);
    }

    void IAccount.Earn(string currency, int amount)
    {
        if (amount > 0)
            PlayerCache.AddCurrency(currency, amount);
    }

    void IAccount.AddExperience(int amount) => PlayerCache.AddExperience(amount);

    bool IAccount.AddCard(string cardId, int copies) => CollectionCache.AddCard(cardId, copies);

    void IAccount.LevelUpCard(string cardId) => CollectionCache.LevelUpCard(cardId);

    void IAccount.AddChest(string category, string type) => ChestCache.AddChest(type, PlayerCache.Arena, ChestSlot.CategoryFromString(category));

    void IAccount.RemoveChest(string category, int id) => ChestCache.RemoveChest(id, ChestSlot.CategoryFromString(category));

    void IAccount.AddPoints(string chestType) => PiggyBankCache.AddPoints(chestType);
}
