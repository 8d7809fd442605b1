using System.Numerics;
using Engine.Content;
using Engine.Tweens;
using Qel;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Client.Views.Store;

/// <summary>Sells offers, chests, coins and gems. What it shows follows the player's state.</summary>
public sealed partial class StoreViewController(
    Template template,
    SceneWireframe wireframe,
    ViewControllerFactory factory,
    ViewFactory viewFactory,
    CacheCollection caches,
    ConfigCollection configs,
    StoreClient storeClient,
    CardDataset cards,
    Cashier cashier)
    : RootViewController<StoreView>(template, wireframe), IStorePage
{
    private const float OfferPunchTime = 1.1f;

    private static readonly Vector3 OfferPunch = new(0.06f);

    // New players shall not have to decide about offers yet.
    private static readonly TimeSpan DelayToShowOffers = TimeSpan.FromDays(1);

    private readonly List<CardOfferView> _cardTiles = [];
    private readonly HashSet<ChestSlot> _openedChests = [];
    private FreeChestView _freeChest = null!;
    private int _arena;
    private bool _unlocked;
    private bool _openingChest;

    private PlayerCache Player => caches.PlayerCache;

    private StoreCache Store => caches.StoreCache;

    private OfferBundle? DailyOffers => AppDateTime.UtcNow - Player.CreatedAt >= DelayToShowOffers ? Store.DailyOfferBundle : null;

    public void ScrollTo(ScrollToArea area) => View.ScrollTo(area);

    public override void OnReturnToTop()
    {
        if (!_unlocked)
            return;
        cashier.Open();
        OpenBoughtChest();
    }

    protected override void OnPresent()
    {
        View.Unlocked = _unlocked = caches.TutorialCache.HasCompletedStep(TutorialStep.FirstBattle);
        if (!_unlocked)
            return;
        ShowOffers();
        ShowStock();
        View.SpecialOffers.Object.PunchScale(OfferPunch, OfferPunchTime, swings: 4, elasticity: 0.4f);
        Player.CacheUpdated += FollowArena;
        Store.CacheUpdated += ShowOffers;
        caches.PiggyBankCache.CacheUpdated += ShowBargains;
        caches.ChestCache.CacheUpdated += OnChestsUpdated;
        caches.CollectionCache.CacheUpdated += OnCollectionUpdated;
        cashier.PricesUpdated += ShowStock;
        cashier.Sold += Analytics.BuyIap;
        cashier.Open();
        Analytics.EnterStore(Player.Soft, Player.Hard, Player.Score, Store.CardOfferBundle, DailyOffers);
        OpenBoughtChest();
    }

    protected override void OnDismiss()
    {
        if (!_unlocked)
            return;
        cashier.Leave();
        Player.CacheUpdated -= FollowArena;
        Store.CacheUpdated -= ShowOffers;
        caches.PiggyBankCache.CacheUpdated -= ShowBargains;
        caches.ChestCache.CacheUpdated -= OnChestsUpdated;
        caches.CollectionCache.CacheUpdated -= OnCollectionUpdated;
        Analytics.ExitStore(Player.Soft, Player.Hard, Player.Score, Store.CardOfferBundle, DailyOffers);
    }

    private static DateTime EndOf(OfferBundle? bundle) => TimeUtils.ConvertLongToDateTime(bundle?.Expiration ?? 0);

    private void ShowOffers()
    {
        Offer[] specials = [.. Store.ArenaOfferBundle?.Offers.Where(static offer => !offer.IsSoldOut) ?? []];
        View.SpecialOffers.Show(specials.Length, i => CreateOffer("ArenaOfferItemView", View.SpecialOffers, i, specials[i]));
        View.SpecialOffers.SetupExpiration(EndOf(Store.ArenaOfferBundle));
        ShowBargains();
        ShowDailyDeals();
    }

    private void ShowBargains()
    {
        Offer[] offers = DailyOffers is { } daily && daily.Offers.Any(static offer => !offer.IsSoldOut) ? [.. daily.Offers] : [];
        var banks = caches.PiggyBankCache.PiggyBank == null ? 0 : 1;
        View.Offers.HasHeading = !View.SpecialOffers.Object.ActiveSelf;
        View.Offers.Show(banks + offers.Length, i => i < banks ? CreatePiggyBank() : CreateOffer("OfferItemView", View.Offers, i, offers[i - banks]));
        View.Offers.SetupExpiration(offers.Length > 0 ? EndOf(DailyOffers) : DateTime.MaxValue);
    }

    private void ShowDailyDeals()
    {
        var bundle = Store.CardOfferBundle;
        if (bundle == null && _cardTiles.Count > 0)
        {
            // Until there are new cards yesterday's stay, but nobody can buy them.
            foreach (var tile in _cardTiles)
                tile.Available = false;
            return;
        }
        _cardTiles.Clear();
        (Offer Offer, BuildingCardData Card)[] offers = bundle == null ? [] :
        [
            .. from offer in bundle.Offers
               let card = offer.Items is [{ Card: { } sold }, ..] ? FindCard(sold.Id) : null
               where card != null
               orderby offer.Payment.Direct.Quantity
               select (offer, card),
        ];
        View.DailyDeals.Show(1 + offers.Length, i => i == 0 ? CreateFreeChest() : CreateCardOffer(i, offers[i - 1].Offer, offers[i - 1].Card));
        View.DailyDeals.SetupExpiration(EndOf(bundle));
    }

    private void FollowArena()
    {
        // Each arena has prices and chests of its own.
        if (_arena != Player.Arena)
            ShowStock();
    }

    /// <summary>Shows what is always on sale.</summary>
    private void ShowStock()
    {
        var (store, arena) = (configs.StoreConfig, _arena = Player.Arena);
        (OrderData Order, Metagame.Model.Chest Chest)[] chests =
            [.. from order in store.ChestsOnSale let chest = configs.ChestConfig.GetChest(order.Items[0].ItemId, arena) where chest != null select (order, chest)];
        OrderData[] coins = [.. store.SoftCurrencyOnSale];
        IapData[] gems = [.. store.HardCurrencyOnSale];
        View.Chests.Show(chests.Length, i => Create(
            "ChestStoreItemView", View.Chests, i, item => item.SetupChest(chests[i].Order, chests[i].Chest.ChestData!, arena), () => OfferChest(chests[i].Order, chests[i].Chest)));
        View.Soft.Show(coins.Length, i => Create("SoftStoreItemView", View.Soft, i, item => item.SetupSoftCurrency(coins[i], arena), () => OfferCoins(coins[i])));
        View.Hard.Show(gems.Length, i => Create("HardStoreItemView", View.Hard, i, item => item.SetupHardCurrency(gems[i]), () => cashier.Buy(gems[i].ProductId)));
    }

    private StoreListItem Create(string template, StoreSectionView section, int index, Action<StoreListItem> setup, Action onClick)
    {
        var item = viewFactory.Create<StoreListItem>(template, section.Content);
        setup(item);
        item.SetupInput(index, _ => onClick());
        return item;
    }

    private CellView CreatePiggyBank()
    {
        var cell = viewFactory.Create<CellView>("PiggyBankStoreView", View.Offers.Content);
        cell.Require<PiggyBankContent>().Setup(caches.PiggyBankCache);
        cell.SetupInput(0, _ => factory.CreatePiggyBankPopupViewController(Wireframe).PresentOver(Wireframe.CurrentViewController!));
        return cell;
    }

    private CellView CreateFreeChest()
    {
        var cell = viewFactory.Create<CellView>("FreeChestStoreView", View.DailyDeals.Content);
        _freeChest = cell.Require<FreeChestView>();
        SetupFreeChest();
        cell.SetupInput(0, _ => _freeChest.OnClick());
        return cell;
    }

    private void SetupFreeChest() => _freeChest.SetupWithSlot(caches.ChestCache.FreeChests, caches.ChestCache.FreeChestHelper, OpenFreeChest, TellFreePeriod);

    private CardOfferView CreateCardOffer(int index, Offer offer, BuildingCardData data)
    {
        var tile = viewFactory.Create<CardOfferView>("CardOfferView", View.DailyDeals.Content);
        tile.SetupWithCardOffer(offer, caches.CollectionCache.GetOrPreview(data.Key), data);
        tile.SetupInput(index, _ => factory.CreateCardOfferPopupViewController(Wireframe, offer, data).PresentOver(Wireframe.CurrentViewController!));
        _cardTiles.Add(tile);
        return tile;
    }

    private OfferStoreView CreateOffer(string template, StoreSectionView section, int index, Offer offer)
    {
        var cell = viewFactory.Create<OfferStoreView>(template, section.Content);
        cell.Setup(offer.Name, offer);
        var first = true;
        // Coins stand on the left and gems on the right, with chests and cards between them.
        foreach (var item in offer.Items.OrderBy(static item => item switch { { Currency.Type: "soft" } => 0, { Selector: "chest" } => 1, { Selector: "card" } => 2, _ => 3 }))
        {
            var goods = viewFactory.Create<OfferGoodsView>("OfferGoods", cell.Goods);
            Show(goods, item);
            goods.SetupPlus(!first);
            first = false;
        }
        cell.SetupInput(index, _ => HandleOffer(offer));
        return cell;
    }

    private void Show(OfferGoodsView goods, Item item)
    {
        switch (item.Selector)
        {
            case "chest" when ClientDatasets.Instance.Chests.Find(item.Chest.Type) is { } chest:
                goods.SetupChest(chest);
                break;
            case "card" when FindCard(item.Card.Id) is { } card:
                goods.SetupCard(caches.CollectionCache.GetOrPreview(item.Card.Id), card, item.Quantity);
                break;
            case "currency":
                var isSoft = item.Currency.Type == "soft";
                var packs = isSoft
                    ? configs.StoreConfig.SoftCurrencyOnSale.Select(static order => (Id: order.OrderId, order.Items[0].Amount))
                    : configs.StoreConfig.HardCurrencyOnSale.Select(static product => (Id: product.ProductId, product.Items[0].Amount));
                var pack = packs.FirstOrDefault(pack => pack.Amount >= item.Quantity, packs.LastOrDefault());
                goods.SetupCurrency(isSoft, item.Quantity, pack.Id == null ? null : ClientDatasets.Instance.Orders.Find(pack.Id));
                break;
        }
    }

    private BuildingCardData? FindCard(string key) => cards.Find(key) as BuildingCardData;

    private void OnCollectionUpdated()
    {
        foreach (var tile in _cardTiles)
            tile.ShowCopies(caches.CollectionCache.GetOrPreview(tile.Key));
        ShowNewCardIfNecessary();
    }

    private void ShowNewCardIfNecessary()
    {
        if (caches.CollectionCache.ReceivedNewCard is not { } card || FindCard(card.CardId) is not { } data)
            return;
        caches.CollectionCache.ReceivedNewCard = null;
        factory.CreateNewCardViewController(data).PresentOver(Wireframe.CurrentViewController!);
    }
}
