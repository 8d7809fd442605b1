using Google.Protobuf.WellKnownTypes;
using Qel;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Client;

/// <summary>A card out of a chest.</summary>
/// <param name="New">Whether the player did not have it before.</param>
public readonly record struct ChestCard(string Key, int Amount, bool New);

/// <summary>What was in a chest.</summary>
public readonly record struct ChestReward(int Soft, int Hard, IReadOnlyList<ChestCard> Cards);

/// <summary>Unlocks and opens chests. What they hold comes from the servers and is the player's when the callback runs.</summary>
public sealed class ChestClient(
    MetagameClientQueue queue, ChestCache chestCache, PlayerCache playerCache, CardCollectionCache collectionCache, PiggyBankCache piggyBankCache, ChestConfig chestConfig)
{
    /// <summary>Begins to unlock a chest.</summary>
    /// <param name="chestId">The kind of the chest.</param>
    public void UnlockChest(int slotId, string category, string chestId, Action? success = null, Action<string>? failure = null)
    {
        // A kind takes as long in all arenas as in the first.
        var chest = chestConfig.GetChest(chestId, 1) ?? throw new ArgumentException($"Nobody knows how long a chest {chestId} takes.", nameof(chestId));
        chestCache.SetUnlockTime(slotId, ChestSlot.CategoryFromString(category), AppDateTime.UtcNow + chest.DelayToOpen);
        queue.Request(Routes.UnlockChest, new UnlockChestRequest { Category = category, Id = slotId }, _ => success?.Invoke(), failure);
    }

    public void OpenChest(int slotId, string category, Action<ChestReward>? success = null, Action<string>? failure = null) =>
        queue.Request(Routes.OpenChest, new OpenChestRequest { Category = category, Id = slotId }, reply => success?.Invoke(TakeChest(slotId, category, reply)), failure);

    /// <summary>Opens a chest before its time.</summary>
    /// <param name="hard">The gems that it costs; they are paid when it is open.</param>
    public void HurryOpenChest(int slotId, string category, int hard, Action<ChestReward>? success = null, Action<string>? failure = null) => queue.Request(
        Routes.HurryOpenChest,
        new OpenChestRequest { Category = category, Id = slotId },
        reply =>
        {
            playerCache.SpendHard(hard);
            var reward = TakeChest(slotId, category, reply);
            success?.Invoke(reward);
        },
        failure);

    public void OpenPiggyBank(Action<ChestReward>? success = null, Action<string>? failure = null) => queue.Request(
        Routes.OpenPiggyBank,
        new Any(),
        reply =>
        {
            playerCache.SpendHard(piggyBankCache.PiggyLevelConfig.CostInHard);
            var reward = TakeGoods(reply, withDeck: true);
            piggyBankCache.LevelUp();
            success?.Invoke(reward);
        },
        failure);

    /// <summary>Opens the chest that the league has given.</summary>
    public void RewardPlayerWithChest(Action<ChestReward>? success = null, Action<string>? failure = null) => queue.Request(
        Routes.OpenChest,
        new OpenChestRequest { Category = ChestSlot.CategoryToString(ChestSlot.ChestCategory.Store), Id = ChestCache.RewardChestId },
        reply => success?.Invoke(TakeGoods(reply, withDeck: false)),
        failure);

    private ChestReward TakeChest(int slotId, string categoryName, OpenChestResponse reply)
    {
        var category = ChestSlot.CategoryFromString(categoryName);
        if (chestCache.GetChestType(slotId, category) is { } kind)
            piggyBankCache.AddPoints(kind);
        chestCache.RemoveChest(slotId, category);
        return TakeGoods(reply, withDeck: true);
    }

    private ChestReward TakeGoods(OpenChestResponse reply, bool withDeck)
    {
        ChestCard[] cards = [.. reply.Cards.Select(card => new ChestCard(card.Id, card.Copies, collectionCache.AddCard(card.Id, card.Copies)))];
        if (withDeck && reply.Slots.Count > 0)
            collectionCache.UpdateDeck(reply.Slots.Select(static slot => new Slot { Id = slot.Id, CardId = slot.CardId }));
        if (reply.Soft > 0)
            playerCache.AddSoft(reply.Soft);
        if (reply.Hard > 0)
            playerCache.AddHard(reply.Hard);
        return new ChestReward(reply.Soft, reply.Hard, cards);
    }
}
