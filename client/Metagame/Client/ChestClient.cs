using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>A card out of a chest.</summary>
/// <param name="New">Whether the player did not have it before.</param>
public readonly record struct ChestCard(string Key, int Amount, bool New);

/// <summary>What was in a chest.</summary>
public readonly record struct ChestReward(int Soft, int Hard, IReadOnlyList<ChestCard> Cards);

/// <summary>Unlocks and opens chests. What they hold comes from the servers and is the player's when the callback runs.</summary>
public sealed class ChestClient(MetagameClientQueue queue, CacheCollection caches, ChestConfig chestConfig)
{
    /// <summary>Begins to unlock a chest.</summary>
    /// <param name="chestId">The kind of the chest.</param>
    public void UnlockChest(int slotId, string category, string chestId, Action? success = null, Action<string>? failure = null)
    {
        var end = ChestRules.GetUnlockTime(chestConfig, chestId, AppDateTime.UtcNow.ToEpoch());
        caches.ChestCache.SetUnlockTime(slotId, ChestSlot.CategoryFromString(category), TimeUtils.ConvertLongToDateTime(end));
        queue.Request(Routes.UnlockChest, new UnlockChestRequest { Category = category, Id = slotId }, _ => success?.Invoke(), failure);
    }

    public void OpenChest(int slotId, string category, Action<ChestReward>? success = null, Action<string>? failure = null) =>
        Open(Routes.OpenChest, new OpenChestRequest { Category = category, Id = slotId }, reply => TakeChest(slotId, category, reply), success, failure);

    /// <summary>Opens a chest before its time.</summary>
    /// <param name="hard">The gems that it costs; they are paid when it is open.</param>
    public void HurryOpenChest(int slotId, string category, int hard, Action<ChestReward>? success = null, Action<string>? failure = null) => Open(
        Routes.HurryOpenChest,
        new OpenChestRequest { Category = category, Id = slotId, Price = hard },
        reply =>
        {
            caches.PlayerCache.SpendHard(hard);
            return TakeChest(slotId, category, reply);
        },
        success,
        failure);

    public void OpenPiggyBank(Action<ChestReward>? success = null, Action<string>? failure = null) => Open(
        Routes.OpenPiggyBank,
        new Any(),
        reply =>
        {
            caches.PlayerCache.SpendHard(caches.PiggyBankCache.PiggyLevelConfig.CostInHard);
            var reward = TakeGoods(reply, withDeck: true);
            caches.PiggyBankCache.LevelUp();
            return reward;
        },
        success,
        failure);

    /// <summary>Opens the chest that the league has given, which waits until it has come or the servers know of none.</summary>
    public void RewardPlayerWithChest(Action<ChestReward>? success = null, Action<string>? failure = null) => Open(
        Routes.OpenPrize,
        new OpenChestRequest { Category = ChestCategories.Store, Id = LeagueRules.PrizeChestId, Season = LeagueCache.PrizeSeason },
        reply =>
        {
            LeagueCache.ClearPrize();
            return TakeGoods(reply, withDeck: false);
        },
        success,
        code =>
        {
            if (code == Routes.OpenPrize.Negation)
                LeagueCache.ClearPrize();
            failure?.Invoke(code);
        });

    /// <summary>Opens a chest and books what is inside, even if the screen that asked is gone.</summary>
    private void Open<TAsk>(MetagameRoute<TAsk, OpenChestResponse> route, TAsk ask, Func<OpenChestResponse, ChestReward> take, Action<ChestReward>? success, Action<string>? failure)
        where TAsk : IMessage<TAsk>, new() => queue.Request(
        route,
        ask,
        reply =>
        {
            var reward = take(reply);
            success?.Invoke(reward);
        },
        failure);

    private ChestReward TakeChest(int slotId, string category, OpenChestResponse reply)
    {
        caches.Empty(category, slotId, caches.ChestCache.GetChestType(slotId, ChestSlot.CategoryFromString(category)) ?? "");
        return TakeGoods(reply, withDeck: true);
    }

    private ChestReward TakeGoods(OpenChestResponse reply, bool withDeck)
    {
        var news = caches.Collect(reply);
        if (withDeck && reply.Slots.Count > 0)
            caches.CollectionCache.UpdateDeck(reply.Slots.Select(static slot => new Slot { Id = slot.Id, CardId = slot.CardId }));
        return new ChestReward(reply.Soft, reply.Hard, [.. reply.Cards.Zip(news, static (card, isNew) => new ChestCard(card.Id, card.Copies, isNew))]);
    }
}
