namespace Orvalis.Platform.Economy;

/// <summary>What the store has fetched, as of now.</summary>
internal sealed class StoreCache
{
    private IReadOnlyDictionary<string, LocalizedPrice> _prices = new Dictionary<string, LocalizedPrice>();

    public StoreContent Content { get; private set; } = new();

    public PendingOrders PendingOrders { get; set; } = new();

    /// <summary>Takes new goods over; they keep the prices that the device's store has named.</summary>
    public void SetContent(StoreContent content)
    {
        Content = content;
        SetLocalizedPrices(_prices);
    }

    public void SetLocalizedPrices(IReadOnlyDictionary<string, LocalizedPrice> prices)
    {
        _prices = prices;
        Change(static product => product.IsIap, product => product with { LocalizedPrice = prices.GetValueOrDefault(product.Price.Sku!) });
    }

    public Product? Find(string productId) => Content.Products.FirstOrDefault(product => product.Id == productId);

    /// <summary>Counts one product less, until there are new goods.</summary>
    public void DecreaseSupply(string productId) => Change(product => product.Id == productId, static product => product with { Supply = product.Supply - 1 });

    private void Change(Func<Product, bool> which, Func<Product, Product> how) =>
        Content = Content with { Products = [.. Content.Products.Select(product => which(product) ? how(product) : product)] };
}
