using Engine.Loop;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Taloran.Shared.Util;
using static Taloran.Client.Metagame.Model.ChestSlot;
using Chest = Taloran.Client.Metagame.Model.Chest;

namespace Taloran.Client.Views.Store;

// What happens when the player wants something.
public sealed partial class StoreViewController
{
    private const float OfferDelay = 0.5f;
    private const float ChestDelay = 1.2f;

    private void HandleOffer(Offer offer)
    {
        if (offer.IsSoldOut)
            return;
        if (offer.Payment.Direct == null)
        {
            // Newer servers may sell products that this version does not know.
            if (ClientDatasets.Instance.Orders.Any(order => order.OrderProductId == offer.Payment.Iap.ProductId))
                cashier.Buy(offer.Payment.Iap.ProductId);
            else
                Tell("Failed to purchase offer.");
            return;
        }
        if (!CanPay(offer))
            return;
        var popup = factory.CreateGenericPopupVc();
        popup.Setup("Special Offer", "Do you want to proceed to purchase?");
        popup.SetupTwoButtons("Yes", Accept, "No", () => popup.Close());
        popup.PresentOver(Wireframe.CurrentViewController!);

        void Accept()
        {
            popup.Close();
            SceneAudio.Instance.PlayCardPack();
            AsyncUtils.DelayAsyncAction(() => BuyOffer(offer), OfferDelay, CancellationToken).Detach();
        }
    }

    private void BuyOffer(Offer offer)
    {
        offer = Store.Refresh(offer);
        // Checks again, as fast taps may have spent the money or bought the last piece.
        if (offer.IsSoldOut || !CanPay(offer))
            return;
        Analytics.BuySpecialOffer(offer.Id, offer.Name, offer.Items);
        storeClient.PurchaseOffer(offer);
    }

    /// <summary>Whether the player has enough for an offer; if not, leads to where there is more.</summary>
    private bool CanPay(Offer offer)
    {
        if ((offer.CostsSoft ? Player.Soft : Player.Hard) >= offer.NextPrice)
            return true;
        if (offer.CostsSoft)
        {
            SceneAudio.Instance.PlayError();
            Tell("Not enough coins to complete purchase.");
            ScrollTo(ScrollToArea.Soft);
        }
        else
            SellGems(offer.NextPrice);
        return false;
    }

    private void OfferCoins(OrderData order)
    {
        var (amount, price) = (order.Items[0].Amount, order.GetPrice(Player.Arena).HardPrice);
        var popup = factory.CreateGenericPopupVc();
        popup.Setup("Purchase confirmation", $"Buy {ClientDatasets.Instance.Orders.Find(order.OrderId)?.OrderPrefixName} of Coins?\nYou will receive {StringUtils.GetSpacedString(amount)} Coins.");
        popup.SetupSingleIconButton(StringUtils.GetSpacedString(price), GenericPopupIcons.Hard, () =>
        {
            if (!Buy(order))
                return;
            popup.Close();
            Analytics.BuySoftFromStore(order.OrderId, price, amount);
        });
        popup.PresentOver(Wireframe.CurrentViewController!);
    }

    private void OfferChest(OrderData order, Chest chest) => factory.CreateChestPopupViewController(Wireframe, order, chest, _ =>
    {
        if (Buy(order))
            Analytics.BuyChestFromStore(chest.ChestId, Player.Arena, ChestCategory.Store, order);
    }).PresentOver(Wireframe.CurrentViewController!);

    /// <summary>Buys something from the stock, or offers the gems that are missing for it.</summary>
    private bool Buy(OrderData order)
    {
        // The stock may have changed since it was shown.
        if (configs.StoreConfig.GetOrder(order.OrderId) == null)
        {
            Tell("Failed to purchase product.");
            return false;
        }
        var price = order.GetPrice(Player.Arena);
        if (Player.Hard < price.HardPrice || Player.Soft < price.SoftPrice)
        {
            SellGems(price.HardPrice);
            return false;
        }
        storeClient.Purchase(order);
        return true;
    }

    private void SellGems(int price) =>
        factory.CreateHardCurrencyPopupViewController(Wireframe, price, price - Player.Hard).PresentOver(Wireframe.CurrentViewController!);

    private void OpenFreeChest()
    {
        if (caches.ChestCache.FreeChests is [{ Chest: { } chest } slot, ..])
            factory.CreateChestOpeningViewControllerForChest(Wireframe, slot, chest).PresentOver(Wireframe.CurrentViewController!);
    }

    private void TellFreePeriod() =>
        Tell($"You can collect a Free Chest every {TimeUtils.FormatTimeSpanShortestTimeLeft(configs.ChestConfig.FreeChestSlotsData.Period)}.");

    private void OnChestsUpdated()
    {
        SetupFreeChest();
        OpenBoughtChest();
    }

    /// <summary>Opens a chest that was bought; the next one waits until that is done.</summary>
    private void OpenBoughtChest()
    {
        // Each chest is tried once; one that could not be opened stays for the next visit.
        if (_openingChest || caches.ChestCache.StoreChests.FirstOrDefault(_openedChests.Add) is not { Chest: { } chest } slot)
            return;
        _openingChest = true;
        var opening = factory.CreateChestOpeningViewControllerForChest(Wireframe, slot, chest, ChestDelay);
        opening.AfterCloseCallback += () =>
        {
            _openingChest = false;
            OpenBoughtChest();
        };
        opening.PresentOver(Wireframe.CurrentViewController!);
    }

    private void Tell(string message) => Wireframe.PageController?.ShowMessageFeedback(message);
}
