using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Metagame;

/// <summary>What players own and buy: cards, chests, the store and its offers.</summary>
internal static class GoodsRoutes
{
    public static void AddTo(RouteTable routes)
    {
        routes.Add(Routes.UpdateDeck, static (account, ask) => account.UpdateDeck(ask.SlotId, ask.CardId));
        routes.Add(Routes.UpgradeCard, static (account, ask) => account.UpgradeCard(ask.CardId));
        routes.Add(Routes.MarkNotNew, static (account, ask) => account.MarkNotNew(ask.CardId));
        routes.Add(Routes.UnlockChest, static (account, ask) => new UnlockChestResponse { UnlocksAt = account.UnlockChest(ask.Category, ask.Id) });
        routes.Add(Routes.OpenChest, static (account, ask) => ask is { Category: ChestCategories.Store, Id: LeagueRules.PrizeChestId } ? account.OpenPrize(ask.Season) : account.OpenChest(ask.Category, ask.Id));
        routes.Add(Routes.HurryOpenChest, static (account, ask) => account.HurryOpenChest(ask.Category, ask.Id, ask.Price));
        routes.Add(Routes.OpenPiggyBank, static (account, _) => account.OpenPiggyBank());
        routes.Add(Routes.Purchase, static (account, ask) => account.Purchase(ask.ProductId));
        routes.Add(Routes.ClaimPrize, static (account, ask) => account.ClaimPrize(ask.ProductId));
        routes.Add(Routes.GetOffers, static (account, _) => new GetOffersResponse { Bundles = { account.GetBundles() } });
        routes.Add(Routes.PurchaseOffer, static (account, ask) => account.PurchaseOffer(ask.ProductId));
    }
}
