using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Rules;
using Player = Taloran.Client.Metagame.Model.Player;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The player's state on this device.</summary>
/// <param name="configs">The prices and limits. They may be loaded later.</param>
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

    /// <summary>The checksum of the servers' battle data if it differs from this game's, otherwise null. If it differs, the player only meets bots.</summary>
    public string? DifferentBattlesChecksum { get; set; }

    /// <summary>Moves a new player to the tutorial step that fits their chests and cards.</summary>
    public void RecoverTutorial() => TutorialCache.Recover(
        ChestCache.MatchChests.Any(static chest => chest.ChestId == TutorialCache.FirstChest),
        CollectionCache.GameplayDeck.Any(card => card.CanUpgrade && card.UpgradeData!.SoftCost <= PlayerCache.Soft));

    /// <summary>Notifies all observers so that all screens redraw.</summary>
    public void NotifyAll()
    {
        MetagameCache[] caches =
            [PlayerCache, TutorialCache, RankingCache, CollectionCache, ChestCache, StoreCache, HistoryCache, LeagueCache, PiggyBankCache];
        foreach (var cache in caches)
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
