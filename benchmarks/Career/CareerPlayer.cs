using Taloran.Benchmarks.Battles;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Gameplay;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;
using static Taloran.Client.Metagame.Model.ChestSlot;
using Card = Taloran.Client.Metagame.Model.Card;

namespace Taloran.Benchmarks.Career;

/// <summary>A simulated player who fights battles and spends the rewards, but never pays money.</summary>
internal sealed class CareerPlayer(CareerDevice device, int seed)
{
    private const BotProfile.DifficultyLevel Skill = BotProfile.DifficultyLevel.Medium;

    // The highest price for one copy of a card, as a fraction of the player's coins.
    private const double MaxCopyPrice = 0.05;

    // The gems that the player does not spend on chests: enough for the most expensive piggy bank.
    private const int ReservedHard = 250;

    private const int LongUnlockTime = 3600;

    private static readonly TimeSpan ResultsTime = TimeSpan.FromSeconds(4);

    // How long the servers remain stopped after the end of a battle if they were stopped during it.
    private static readonly TimeSpan Downtime = TimeSpan.FromSeconds(20);

    private readonly CacheCollection _caches = device.Session.Caches;
    private readonly ClientFactory _clients = device.Session.Clients;
    private int _battles = seed * 1000;

    public int Opened { get; private set; }

    public int Upgraded { get; private set; }

    public int Bought { get; private set; }

    public int Won { get; private set; }

    /// <summary>The number of battles that changed the player's arena, or after which there was something to open or upgrade.</summary>
    public int RewardingBattles { get; private set; }

    private PlayerCache Player => _caches.PlayerCache;

    private CardCollectionCache Collection => _caches.CollectionCache;

    /// <summary>Fights the given number of battles and spends the rewards after each one.</summary>
    public void Play(int battles)
    {
        SpendEverything(leaving: false);
        for (var i = 0; i < battles; i++)
        {
            var before = (Opened, Upgraded, Player.Arena);
            FightBattle();
            SpendEverything(leaving: i == battles - 1);
            if (before != (Opened, Upgraded, Player.Arena))
                RewardingBattles++;
        }
    }

    private static int GetStrength(Card card) => card.DisplayableLevel;

    /// <summary>Opens and upgrades everything possible, spends surplus coins and gems, and updates the deck.</summary>
    private void SpendEverything(bool leaving)
    {
        OpenChests();
        UnlockNext(leaving);
        Shop();
        while (Collection.Collection
            .Where(card => card.CanUpgrade && card.UpgradeData!.SoftCost <= Player.Soft)
            .OrderByDescending(card => Collection.IsCardInDeck(card.CardId))
            .FirstOrDefault() is { } card)
        {
            if (device.Request(done => _clients.CardCollectionClient.UpgradeCard(card.CardId, 0, done)))
                Upgraded++;
        }
        foreach (var card in Collection.Collection.Where(static card => card.NewCard).ToList())
            device.Request(done => _clients.CardCollectionClient.MarkNotNew(card.CardId, done));
        ImproveDeck();
    }

    private void OpenChests()
    {
        var chests = _caches.ChestCache;
        foreach (var slot in chests.FreeChests.Concat(chests.StoreChests))
            Open(slot);
        if (chests.VictoryChestHelper!.Keys >= device.Session.Configs.ChestConfig.VictoryChestSlotsData.Cost)
        {
            foreach (var slot in chests.VictoryChests)
                Open(slot);
        }
        foreach (var slot in chests.MatchChests.Where(static slot => GetChestState(slot) == ChestState.Unlocked))
            Open(slot);
    }

    /// <summary>
    /// Starts unlocking a chest. Chests that take hours would block the others, so they wait until the end of the session.
    /// </summary>
    private void UnlockNext(bool leaving)
    {
        var locked = _caches.ChestCache.MatchChests.Where(static slot => GetChestState(slot) == ChestState.Locked).OrderBy(static slot => slot.SecondsToUnlock);
        if (!_caches.ChestCache.HasChestUnlocking(0)
            && (leaving ? locked.LastOrDefault() : locked.FirstOrDefault(static slot => slot.SecondsToUnlock < LongUnlockTime)) is { } next)
            device.Request(done => _clients.ChestClient.UnlockChest(next.SlotId, CategoryToString(next.Category), next.ChestId!, done));
    }

    private void Open(ChestSlot slot)
    {
        if (device.Request(done => _clients.ChestClient.OpenChest(slot.SlotId, CategoryToString(slot.Category), _ => done())))
            Opened++;
    }

    /// <summary>Spends surplus coins on copies of cards, and surplus gems on the piggy bank and chests.</summary>
    private void Shop()
    {
        if (_caches.PiggyBankCache is { IsFull: true, HasExpired: false } piggy
            && piggy.PiggyLevelConfig.CostInHard <= Player.Hard
            && device.Request(done => _clients.ChestClient.OpenPiggyBank(_ => done())))
            Opened++;
        var chest = device.Session.Configs.StoreConfig.GetOrder("chest_gold")!;
        if (Player.Hard >= ReservedHard + chest.GetPrice(Player.Arena).HardPrice)
            Buy(done => _clients.StoreClient.Purchase(chest, done));
        while (_caches.StoreCache.CardOfferBundle?.Offers.FirstOrDefault(IsCheap) is { } offer)
            Buy(done => _clients.StoreClient.PurchaseOffer(offer, done));
    }

    private void Buy(Action<Action> purchase)
    {
        if (device.Request(purchase))
            Bought++;
    }

    private bool IsCheap(Offer offer) =>
        offer is { Stock: > 0, Payment.Direct: { Currency: "soft" } price }
        && price.Quantity * (offer.Bought + 1) <= Player.Soft * MaxCopyPrice
        && Collection.Get(offer.Id) is not { CanUpgrade: true };

    /// <summary>Replaces the weakest cards of the deck while the player has a stronger one.</summary>
    private void ImproveDeck()
    {
        while (Collection.CollectionExceptDeck.MaxBy(GetStrength) is { } best
            && Collection.Deck.MinBy(static slot => GetStrength(slot.Card)) is { } worst
            && GetStrength(best) > GetStrength(worst.Card))
        {
            var slot = worst.SlotId;
            device.Request(done => _clients.CardCollectionClient.UpdateDeck(slot, best.CardId, done));
        }
    }

    private void FightBattle()
    {
        OfflineMatch? found = null;
        var matchmaking = _clients.MatchmakingClient;
        matchmaking.OnOfflineMatch += Find;
        while (found == null)
        {
            // Restarted servers have forgotten the search, so the client has to start it again.
            var losses = device.Disconnects;
            device.Request(done => matchmaking.RequestMatch(_ => done()));
            device.Wait(() => found != null || device.Disconnects > losses);
            device.Wait(device.IsReady);
        }
        matchmaking.OnOfflineMatch -= Find;

        var battleResults = _clients.BattleResultProcessor;
        battleResults.BeginBattle();
        var match = device.Battles.Matches.CreateSingle(found.Arena, found.Player, found.Bot);
        var own = device.Battles.Profiles.CreateBot(found.Player.Name, found.Player.Locale, found.Player.Score, Skill, found.Player.Deck);
        GameplayResult result;
        using (var battle = new ComputerBattle(device.Battles.Data, match.Map.Key, ++_battles, new ComputerPlayer(own), new ComputerPlayer(found.Bot)).Play())
        {
            result = battle.Winner switch
            {
                Team.Home => GameplayResult.Victory,
                Team.Visitor => GameplayResult.Defeat,
                _ => GameplayResult.Draw,
            };
            device.MaybeDisconnect();
            device.MaybeStopServers(TimeSpan.FromSeconds(battle.Seconds) + Downtime);
            device.Advance(TimeSpan.FromSeconds(battle.Seconds));
            if (battle.Error is { } error)
                device.Errors.Add($"{error}");
        }
        BotLevelEstimator.UpdateDifficultyLevel(result);
        if (result == GameplayResult.Victory)
            Won++;
        device.Request(done =>
        {
            var id = $"{Guid.NewGuid()}";
            battleResults.EndBattle(id, result, found.Reward.GetFor(result), isReportedByServer: false);
            matchmaking.EndOfflineMatch(id, match, result, done);
            device.MaybeDisconnect();
        });
        // The player looks at the results for a while.
        device.MaybeDisconnect();
        device.Advance(ResultsTime);
        device.Wait(device.IsReady);

        void Find(OfflineMatch match) => found = match;
    }
}
