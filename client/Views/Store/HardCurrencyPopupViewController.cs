using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Store;

/// <summary>Offers gem packs to a player who has too few gems for a purchase.</summary>
public sealed class HardCurrencyPopupViewController(Template template, StoreConfig storeConfig, IapHandler iapHandler)
    : CloseableViewController<HardCurrencyPopupView>(template)
{
    private int _fullPrice;
    private IapData?[] _iapList = [];

    /// <param name="fullPrice">The price of the purchase, in gems.</param>
    /// <param name="neededCurrency">The number of gems that the player is missing.</param>
    public void SetupWithNeededCurrency(int fullPrice, int neededCurrency)
    {
        _fullPrice = fullPrice;
        _iapList = ChoosePacks([.. storeConfig.HardCurrencyOnSale.OrderBy(GetAmount)], neededCurrency);
        Show(fullPrice - neededCurrency);
        iapHandler.PricesUpdated += () => Show(fullPrice - neededCurrency);
    }

    protected override void OnPresent()
    {
        View.OnOfferClick += Buy;
        iapHandler.PurchaseCompleted += OnPurchaseCompleted;
        iapHandler.StartListening();
    }

    protected override void OnDismiss()
    {
        iapHandler.PurchaseCompleted -= OnPurchaseCompleted;
        iapHandler.StopListening();
    }

    /// <summary>
    /// Returns three packs in order of size, with null for missing ones. The middle one is the smallest sufficient pack, or the
    /// largest if none is sufficient.
    /// </summary>
    private static IapData?[] ChoosePacks(IapData[] packs, int needed)
    {
        var chosen = Array.FindIndex(packs, pack => GetAmount(pack) >= needed);
        if (chosen < 0)
            chosen = packs.Length - 1;
        return [packs.ElementAtOrDefault(chosen - 1), packs.ElementAtOrDefault(chosen), packs.ElementAtOrDefault(chosen + 1)];
    }

    private static int GetAmount(IapData pack) => pack.Items[0].Amount;

    private void Show(int owned)
    {
        // Leaves out the question if there are no packs. The servers can be configured to sell no gems.
        var question = _iapList.Any(static pack => pack != null) ? "\nBuy more gems?" : "";
        View.Setup(
            $"This action requires {StringUtils.GetSpacedString(_fullPrice)} gems but you only have {StringUtils.GetSpacedString(owned)}.{question}",
            _iapList);
    }

    private void Buy(int index) => iapHandler.Buy(_iapList[index]!.ProductId);

    private void OnPurchaseCompleted(string productId, IReadOnlyList<OrderItem> items) => Close();
}
