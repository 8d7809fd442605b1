using Engine.Content;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Store;

/// <summary>Sells gems to a player who has not enough for a purchase.</summary>
public sealed class HardCurrencyPopupViewController(Template template, StoreConfig storeConfig, Cashier cashier) : CloseableViewController<HardCurrencyPopupView>(template)
{
    private int _fullPrice;
    private IapData?[] _iapList = [];

    /// <param name="fullPrice">The price of the purchase in gems.</param>
    /// <param name="neededCurrency">How many of them are missing.</param>
    public void SetupWithNeededCurrency(int fullPrice, int neededCurrency)
    {
        _fullPrice = fullPrice;
        _iapList = FindNeighbours([.. storeConfig.HardCurrencyOnSale.OrderBy(AmountOf)], neededCurrency);
        Show(fullPrice - neededCurrency);
        cashier.PricesUpdated += () => Show(fullPrice - neededCurrency);
    }

    protected override void OnPresent()
    {
        View.OnOfferClick += Buy;
        cashier.Sold += OnSold;
        cashier.Open();
    }

    protected override void OnDismiss()
    {
        cashier.Sold -= OnSold;
        cashier.Leave();
    }

    /// <summary>The smallest pack that is enough between its neighbours.</summary>
    private static IapData?[] FindNeighbours(IapData[] packs, int needed)
    {
        var chosen = Array.FindIndex(packs, pack => AmountOf(pack) >= needed);
        if (chosen < 0)
            chosen = packs.Length - 1;
        return [packs.ElementAtOrDefault(chosen - 1), packs.ElementAtOrDefault(chosen), packs.ElementAtOrDefault(chosen + 1)];
    }

    private static int AmountOf(IapData pack) => pack.Items[0].Amount;

    private void Show(int owned)
    {
        // A store that sells no gems has none to offer here either.
        var question = _iapList.Any(static pack => pack != null) ? "\nBuy more gems?" : "";
        View.Setup($"This action requires {StringUtils.GetSpacedString(_fullPrice)} gems but you only have {StringUtils.GetSpacedString(owned)}.{question}", _iapList);
    }

    private void Buy(int place) => cashier.Buy(_iapList[place]!.ProductId);

    private void OnSold(string productId, IReadOnlyList<OrderItem> items) => Close();
}
