/*
 * Holds the last fetched catalogue and pending orders for Store and the helpers it shares the
 * cache with. Updates swap in a new StoreContent instead of altering the old one, so a caller that
 * already holds the content keeps an unchanged snapshot. App store prices arrive separately and
 * are merged into the products.
 */
namespace Orvalis.Platform.Economy;

/// <summary>Caches the catalogue and the pending orders of the platform's store.</summary>
internal sealed class StoreCache(IPlatformLogger logger)
{
    private IReadOnlyDictionary<string, LocalizedPrice> _prices = new Dictionary<string, LocalizedPrice>();

    public StoreContent Content { get; private set; } = new();

    public PendingOrders PendingOrders { get; set; } = new();

    /// <summary>Replaces the catalogue but keeps the prices from the app store.</summary>
    public void SetContent(StoreContent content)
    {
        Content = content;
        // A newly fetched catalogue lacks the app store's prices, so the remembered ones must be
        // merged in again.
        if (_prices.Count > 0)
            SetLocalizedPrices(_prices);
    }

    public void SetLocalizedPrices(IReadOnlyDictionary<string, LocalizedPrice> prices)
    {
        // An empty set changes neither the catalogue nor the remembered prices.
        if (prices.Count == 0)
        {
            logger.LogWarning("[Store] Missing localized prices for products.");
            return;
        }
        var used = new Dictionary<string, LocalizedPrice>();
        // Change runs the callback at once for each matching product, so the dictionary is filled
        // before it is stored below.
        Change(static product => product.IsIap, product =>
        {
            // The IsIap filter has ruled out a null or empty SKU.
            var sku = product.Price.Sku!;
            logger.LogInfo($"[Store] Loading localized prices for product {product.Id} with {sku} price SKU.");
            if (!prices.TryGetValue(sku, out var price))
            {
                logger.LogWarning($"[Store] Store content product {sku} does not have localized price");
                return product;
            }
            used[sku] = price;
            return product with { LocalizedPrice = price };
        });
        _prices = used;
    }

    public Product? Find(string productId) => Content.Products.FirstOrDefault(product => product.Id == productId);

    /// <summary>Reduces the supply of a product by one, until the catalogue is fetched again.</summary>
    public void DecreaseSupply(string productId) => Change(product => product.Id == productId, static product => product with { Supply = product.Supply - 1 });

    private void Change(Func<Product, bool> filter, Func<Product, Product> change) =>
        Content = Content with { Products = [.. Content.Products.Select(product => filter(product) ? change(product) : product)] };
}
