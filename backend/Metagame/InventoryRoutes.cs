using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Metagame;

/// <summary>Requests about what players own and buy: cards, chests, the store and its offers.</summary>
internal static class InventoryRoutes
{
    public static void AddTo(RouteTable routes)
    {
        routes.Add(Routes.UpdateDeck, static (account, request) => account.UpdateDeck(request.SlotId, request.CardId));
        routes.Add(Routes.UpgradeCard, static (account, request) => account.UpgradeCard(request.CardId));
        routes.Add(Routes.MarkNotNew, static (account, request) => account.MarkNotNew(request.CardId));
        routes.Add(Routes.UnlockChest, static (account, request) => new UnlockChestResponse { UnlocksAt = account.UnlockChest(request.Category, request.Id) });
        routes.Add(Routes.OpenChest, static (account, request) =>
            request is { Category: ChestCategories.Store, Id: LeagueRules.PrizeChestId }
                ? account.OpenPrize(request.Season)
                : account.OpenChest(request.Category, request.Id));
        routes.Add(Routes.HurryOpenChest, static (account, request) => account.HurryOpenChest(request.Category, request.Id, request.Price));
        routes.Add(Routes.OpenPiggyBank, static (account, _) => account.OpenPiggyBank());
        routes.Add(Routes.Purchase, static (account, request) => account.Purchase(request.ProductId));
        routes.Add(Routes.ClaimPrize, static (account, request) => account.ClaimPrize(request.ProductId));
        routes.Add(Routes.GetOffers, static (account, _) => new GetOffersResponse { Bundles = { account.GetBundles() } });
        routes.Add(Routes.PurchaseOffer, static (account, request) => account.PurchaseOffer(request.ProductId));
    }
}
