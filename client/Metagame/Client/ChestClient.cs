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

/// <summary>A card from a chest.</summary>
/// <param name="New">Whether the player did not have it before.</param>
public readonly record struct ChestCard(string Key, int Amount, bool New);

/// <summary>The contents of a chest.</summary>
public readonly record struct ChestReward(int Soft, int Hard, IReadOnlyList<ChestCard> Cards);

/// <summary>Unlocks and opens chests. The servers determine the contents, which are added to the account before the callback runs.</summary>
public sealed class ChestClient(MetagameClientQueue queue, CacheCollection caches, ChestConfig chestConfig)
{
    /// <summary>Starts unlocking a chest.</summary>
    /// <param name="chestId">The type of the chest.</param>
    public void UnlockChest(int slotId, string category, string chestId, Action? success = null, Action<string>? failure = null)
    {
        var unlocksAt = ChestRules.GetUnlockTime(chestConfig, chestId, AppDateTime.UtcNow.ToEpoch());
        caches.ChestCache.SetUnlockTime(slotId, ChestSlot.CategoryFromString(category), TimeUtils.ConvertLongToDateTime(unlocksAt));
        queue.Request(Routes.UnlockChest, new UnlockChestRequest { Category = category, Id = slotId }, _ => success?.Invoke(), failure);
    }

    public void OpenChest(int slotId, string category, Action<ChestReward>? success = null, Action<string>? failure = null) =>
        SendOpenRequest(
            Routes.OpenChest,
            new OpenChestRequest { Category = category, Id = slotId },
            reply => CollectChest(slotId, category, reply),
            success,
            failure);

    /// <summary>Opens a chest before it is unlocked.</summary>
    /// <param name="hard">The price in gems, which is only deducted once the chest has been opened.</param>
    public void HurryOpenChest(int slotId, string category, int hard, Action<ChestReward>? success = null, Action<string>? failure = null) => SendOpenRequest(
        Routes.HurryOpenChest,
        new OpenChestRequest { Category = category, Id = slotId, Price = hard },
        reply =>
        {
            caches.PlayerCache.SpendHard(hard);
            return CollectChest(slotId, category, reply);
        },
        success,
        failure);

    public void OpenPiggyBank(Action<ChestReward>? success = null, Action<string>? failure = null) => SendOpenRequest(
        Routes.OpenPiggyBank,
        new Any(),
        reply =>
        {
            caches.PlayerCache.SpendHard(caches.PiggyBankCache.PiggyLevelConfig.CostInHard);
            var reward = AddReward(reply, updatesDeck: true);
            caches.PiggyBankCache.LevelUp();
            return reward;
        },
        success,
        failure);

    /// <summary>
    /// Opens the league's prize. The prize remains available until its contents have arrived, or until the servers respond that there
    /// is none.
    /// </summary>
    public void RewardPlayerWithChest(Action<ChestReward>? success = null, Action<string>? failure = null) => SendOpenRequest(
        Routes.OpenPrize,
        new OpenChestRequest { Category = ChestCategories.Store, Id = LeagueRules.PrizeChestId, Season = LeagueCache.PrizeSeason },
        reply =>
        {
            LeagueCache.ClearPrize();
            return AddReward(reply, updatesDeck: false);
        },
        success,
        code =>
        {
            if (code == Routes.OpenPrize.ExpectedError)
                LeagueCache.ClearPrize();
            failure?.Invoke(code);
        });

    /// <summary>Opens a chest and adds its contents to the account, even if the screen that requested it has closed.</summary>
    private void SendOpenRequest<TRequest>(
        MetagameRoute<TRequest, OpenChestResponse> route,
        TRequest request,
        Func<OpenChestResponse, ChestReward> applyReward,
        Action<ChestReward>? success,
        Action<string>? failure)
        where TRequest : IMessage<TRequest>, new() => queue.Request(
        route,
        request,
        reply =>
        {
            var reward = applyReward(reply);
            success?.Invoke(reward);
        },
        failure);

    private ChestReward CollectChest(int slotId, string category, OpenChestResponse reply)
    {
        caches.RemoveOpenedChest(category, slotId, caches.ChestCache.GetChestType(slotId, ChestSlot.CategoryFromString(category)) ?? "");
        return AddReward(reply, updatesDeck: true);
    }

    private ChestReward AddReward(OpenChestResponse reply, bool updatesDeck)
    {
        var areNew = caches.Collect(reply);
        if (updatesDeck && reply.Slots.Count > 0)
            caches.CollectionCache.UpdateDeck(reply.Slots.Select(static slot => new Slot { Id = slot.Id, CardId = slot.CardId }));
        return new ChestReward(reply.Soft, reply.Hard, [.. reply.Cards.Zip(areNew, static (card, isNew) => new ChestCard(card.Id, card.Copies, isNew))]);
    }
}
