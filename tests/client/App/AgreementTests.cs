using Google.Protobuf.WellKnownTypes;
using Qel;
using Taloran.Backend.Accounts;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using static Taloran.Client.Metagame.Model.ChestSlot;
using Player = Taloran.Client.Metagame.Model.Player;

namespace Taloran.Client.Tests;

/// <summary>
/// The device and the servers both calculate changes to the player's account. This test plays for weeks without loading the account
/// again and compares both accounts after every action.
/// </summary>
public sealed class AgreementTests : IDisposable
{
    private readonly Window _window = new();
    private readonly Economy _economy = new(DocumentStore.Load(GameData.Of(TestGame.Library)));
    private readonly AccountRecord _record = new();
    private readonly Random _random = new(3);
    private readonly TestAccount _device;

    public AgreementTests()
    {
        Account.Create(_record, $"{Guid.Empty}", "DE", _economy, _random, Now);
        (_record.State.Player.Soft, _record.State.Player.Hard) = (20_000, 10_000);
        _device = TestAccount.Create(_record.State.Clone());
        var servers = _device.Servers;
        servers.SetResponse(Routes.UpdateDeck, request => Confirm(() => Server.UpdateDeck(request.SlotId, request.CardId)));
        servers.SetResponse(Routes.UpgradeCard, request => Confirm(() => Server.UpgradeCard(request.CardId)));
        servers.SetResponse(Routes.Purchase, request => Confirm(() => Server.Purchase(request.ProductId)));
        servers.SetResponse(Routes.PurchaseOffer, request => Confirm(() => Server.PurchaseOffer(request.ProductId)));
        servers.SetResponse(Routes.UnlockChest, request => new UnlockChestResponse { UnlocksAt = Server.UnlockChest(request.Category, request.Id) });
        servers.SetResponse(Routes.OpenChest, request => Server.OpenChest(request.Category, request.Id));
        servers.SetResponse(Routes.HurryOpenChest, request => Server.HurryOpenChest(request.Category, request.Id, request.Price));
        servers.SetResponse(Routes.OpenPiggyBank, _ => Server.OpenPiggyBank());
        _window.Host.Advance(1);
    }

    private static long Now => AppDateTime.UtcNow.ToEpoch();

    private Account Server => Account.Open(_record, _economy, _random, Now);

    private CacheCollection Caches => _device.Caches;

    private ClientFactory Clients => _device.Clients;

    public void Dispose() => _window.Dispose();

    [Fact]
    public void Device_and_server_agree_on_the_account_after_every_action()
    {
        Action[] actions = [Fight, Fight, FightAfterLeaving, Unlock, Open, Hurry, Upgrade, ChangeDeck, BuyOffer, BuyChest, OpenPiggyBank, Sleep];
        var effectiveActions = new HashSet<string>();
        for (var i = 0; i < 600; i++)
        {
            var before = Describe(_record.State);
            var action = actions[_random.Next(actions.Length)];
            action();
            // Advances in short steps so that responses arrive in the same second as their requests.
            for (var frame = 0; frame < 5; frame++)
                _window.Host.Advance(0.2);
            ReceiveDueItems();
            Assert.Empty(_window.Errors);
            var (servers, device) = (Describe(Server.State), Describe(Caches));
            Assert.True(servers == device, $"{action.Method.Name} changed this account:\n{before}\nOn the servers:\n{servers}\nOn the device:\n{device}");
            if (servers != before)
                effectiveActions.Add(action.Method.Name);
        }
        Assert.Equal(actions.Select(static action => action.Method.Name).Distinct().Order(), effectiveActions.Order());
    }

    private static Any Confirm(Action change)
    {
        change();
        return new Any();
    }

    private static string Describe(CacheCollection caches)
    {
        var (player, cards, chests, bank) = (caches.PlayerCache, caches.CollectionCache, caches.ChestCache, caches.PiggyBankCache.PiggyBank!);
        return string.Join(
            '\n',
            $"{player.Soft} coins, {player.Hard} gems, {player.Score} trophies, {player.Experience} experience, {player.Victories} of {player.GamesPlayed}",
            string.Join(' ', cards.Collection.Select(static card => $"{card.CardId}:{card.Level}:{card.Amount}:{card.NewCard}")),
            string.Join(' ', cards.Deck.Select(static slot => $"{slot.SlotId}:{slot.Card.CardId}")),
            string.Join(' ', chests.FreeChests.Concat(chests.VictoryChests).Concat(chests.MatchChests).Concat(chests.StoreChests)
                .Select(static slot => $"{slot.Category}:{slot.SlotId}:{slot.ChestId}:{slot.Arena}:{slot.UnlocksAt:s}").Order(StringComparer.Ordinal)),
            $"free {chests.FreeChestHelper!.ToBeReceivedAt:s}, victory {chests.VictoryChestHelper!.ToBeReceivedAt:s} {chests.VictoryChestHelper.Keys}",
            $"piggy bank {bank}");
    }

    private string Describe(AuthenticateResponse state)
    {
        state = state.Clone();
        var caches = new CacheCollection(new Player(), _device.Configs);
        caches.PlayerCache.UpdateCache(state.Player, state.Stats);
        caches.CollectionCache.UpdateCache(state.Collection, state.Deck);
        caches.ChestCache.UpdateCache(state.ChestHelpers, state.Chests);
        caches.PiggyBankCache.UpdateCache(state.PiggyBank);
        return Describe(caches);
    }

    private void Fight()
    {
        Clients.BattleResultProcessor.BeginBattle();
        EndBattle(Server.GetReward());
    }

    /// <summary>Leaves a battle, then fights another one, during which the servers report the result of the first.</summary>
    private void FightAfterLeaving()
    {
        Clients.BattleResultProcessor.BeginBattle();
        Clients.BattleResultProcessor.LeaveBattle();
        Clients.BattleResultProcessor.BeginBattle();
        // Both battles have the same reward because the second one begins before the first one ends. Two defeats can therefore cost more
        // trophies than the player has.
        var reward = Server.GetReward();
        var result = Finish(reward);
        _device.Servers.Push(
            Pushes.MatchBooked.Name,
            new MatchBookedPush { MatchId = $"{Guid.NewGuid()}", Result = result, Reward = reward, GamesPlayed = _record.State.Stats.GamesPlayed });
        EndBattle(reward);
    }

    private void EndBattle(Shared.Protos.Reward reward)
    {
        var end = Finish(reward).AsGameplayResult();
        Clients.BattleResultProcessor.EndBattle($"{Guid.NewGuid()}", end, reward.GetFor(end), isReportedByServer: false);
    }

    private Result Finish(Shared.Protos.Reward reward)
    {
        var result = _random.Next(3) > 0 ? Result.Won : Result.Lost;
        Server.ApplyResult(result, reward);
        return result;
    }

    private void Unlock()
    {
        var chests = Caches.ChestCache;
        foreach (var slot in chests.MatchChests.Where(slot => GetChestState(slot) == ChestState.Locked && !chests.HasChestUnlocking(slot.SlotId)))
            Clients.ChestClient.UnlockChest(slot.SlotId, CategoryToString(slot.Category), slot.ChestId!);
    }

    private void Open()
    {
        var chests = Caches.ChestCache;
        var victories = chests.VictoryChestHelper!.Keys >= _device.Configs.ChestConfig.VictoryChestSlotsData.Cost ? chests.VictoryChests : [];
        var open = chests.MatchChests.Where(static slot => GetChestState(slot) == ChestState.Unlocked);
        ChestSlot[] all = [.. chests.FreeChests, .. chests.StoreChests, .. victories, .. open];
        if (all.Length > 0 && all[_random.Next(all.Length)] is var slot)
            Clients.ChestClient.OpenChest(slot.SlotId, CategoryToString(slot.Category));
    }

    private void Hurry()
    {
        if (Caches.ChestCache.MatchChests.FirstOrDefault(static slot => GetChestState(slot) != ChestState.Unlocked) is { } slot
            && _device.Configs.ChestConfig.ConvertTimeToHard(slot.SecondsToUnlock) is var price && price <= Caches.PlayerCache.Hard)
            Clients.ChestClient.HurryOpenChest(slot.SlotId, CategoryToString(slot.Category), price);
    }

    private void Upgrade()
    {
        if (Caches.CollectionCache.Collection.Find(static card => card.CanUpgrade) is { } card)
            Clients.CardCollectionClient.UpgradeCard(card.CardId, _device.Configs.CardCollectionConfig.GetHardCost(card.UpgradeData!, Caches.PlayerCache.Soft));
    }

    private void ChangeDeck()
    {
        if (Caches.CollectionCache.CollectionExceptDeck.FirstOrDefault() is { } card)
            Clients.CardCollectionClient.UpdateDeck(_random.Next(1, 7), card.CardId);
    }

    private void BuyOffer()
    {
        var bundles = Server.GetBundles();
        Caches.StoreCache.UpdateCache(bundles);
        var offer = bundles[_random.Next(bundles.Count)].Offers[0];
        if (!offer.IsSoldOut
            && offer.Price.SoftPrice <= Caches.PlayerCache.Soft
            && offer.Price.HardPrice <= Caches.PlayerCache.Hard
            && offer.Payment.Direct != null)
            Clients.StoreClient.PurchaseOffer(offer);
    }

    private void BuyChest()
    {
        var order = _device.Configs.StoreConfig.GetOrder("chest_gold")!;
        if (order.GetPrice(Caches.PlayerCache.Arena).HardPrice <= Caches.PlayerCache.Hard)
            Clients.StoreClient.Purchase(order);
    }

    private void OpenPiggyBank()
    {
        if (Caches.PiggyBankCache.CanBeOpened && Caches.PiggyBankCache.PiggyLevelConfig.CostInHard <= Caches.PlayerCache.Hard)
            Clients.ChestClient.OpenPiggyBank();
    }

    private void Sleep() => _window.Sleep(_random.Next(1, 30) * 3600);

    /// <summary>Does what the home page does in every frame.</summary>
    private void ReceiveDueItems()
    {
        for (var i = 0; i < 3; i++)
        {
            Caches.ChestCache.ReceiveChestIfDue(ChestCategory.Free, Caches.PlayerCache.Arena);
            Caches.ChestCache.ReceiveChestIfDue(ChestCategory.Victory, Caches.PlayerCache.Arena);
        }
        if (Caches.PiggyBankCache.HasExpired)
            Caches.PiggyBankCache.Reset();
    }

    private sealed class Window : TestWindow;
}
