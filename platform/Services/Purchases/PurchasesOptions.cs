using Orvalis.Platform.Purchases;

namespace Orvalis.Platform;

public enum ProductType
{
    ConsumableInAppPurchase,
    NonConsumableInAppPurchase,
    Subscription,
}

public sealed record ProductConfiguration(string Sku, ProductType ProductType);

/// <summary>Switches purchases for real money on.</summary>
/// <param name="PurchasesInitialized">Hears why purchases could not be prepared, or null when they could.</param>
public sealed record PurchasesOptions(IReadOnlyList<ProductConfiguration> ProductConfigs, Action<PurchaseError?>? PurchasesInitialized = null, int StartPurchaseTimeoutInSeconds = 8)
{
    public IReadOnlyDictionary<string, string> CustomMetadata { get; init; } = new Dictionary<string, string>();
}
