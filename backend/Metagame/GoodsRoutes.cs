using Google.Protobuf.WellKnownTypes;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Metagame;

/// <summary>What players own and buy: cards, chests, the store and its offers.</summary>
internal static class GoodsRoutes
{
    // Under this number clients open the chest that a league season brought.
    private const int PrizeId = 1037;

    public static void AddTo(RouteTable routes)
    {
        routes.Add<UpdateDeckRequest>("metagame.cardHandler.updateDeck", static (account, ask) => account.UpdateDeck(ask.SlotId, ask.CardId));
        routes.Add<UpgradeCardRequest>("metagame.cardHandler.upgradeCard", static (account, ask) => account.UpgradeCard(ask.CardId));
        routes.Add<UpgradeCardRequest>("metagame.cardHandler.markNotNew", static (account, ask) => account.MarkNotNew(ask.CardId));
        routes.Add<UnlockChestRequest, UnlockChestResponse>("metagame.chestHandler.unlockChest", static (account, ask) =>
            new UnlockChestResponse { UnlocksAt = account.UnlockChest(ask.Category, ask.Id) });
        routes.Add<OpenChestRequest, OpenChestResponse>("metagame.chestHandler.openChest", static (account, ask) =>
            ask is { Category: "store", Id: PrizeId } ? account.OpenPrize() : account.OpenChest(ask.Category, ask.Id));
        routes.Add<OpenChestRequest, OpenChestResponse>("metagame.chestHandler.hurryOpenChest", static (account, ask) => account.HurryOpenChest(ask.Category, ask.Id));
        routes.Add<Any, OpenChestResponse>("metagame.piggyBankHandler.openPiggyBank", static (account, _) => account.OpenPiggyBank());
        routes.Add<PurchaseRequest>("metagame.storeHandler.purchase", static (account, ask) => account.Purchase(ask.ProductId));
        routes.Add<PurchaseRequest>("metagame.storeHandler.rewardWinningLadder", static (account, ask) => account.ClaimPrize(ask.ProductId));
        routes.Add<Any, GetOffersResponse>("metagame.offerHandler.getBundles", static (account, _) => new GetOffersResponse { Bundles = { account.GetBundles() } });
        routes.Add<PurchaseRequest>("metagame.offerHandler.purchaseOffer", static (account, ask) => account.PurchaseOffer(ask.ProductId));
    }
}
