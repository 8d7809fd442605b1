/*
 * Defines what a game passes to start purchases: its SKUs with their product types, a callback for
 * the outcome, and metadata for the app store.
 */
using Orvalis.Platform.Purchases;

namespace Orvalis.Platform;

public enum ProductType
{
    ConsumableInAppPurchase,
    NonConsumableInAppPurchase,
    Subscription,
}

public sealed record ProductConfiguration(string Sku, ProductType ProductType);

/// <param name="PurchasesInitialized">Called after the initialisation, with the error or null.</param>
public sealed record PurchasesOptions(
    IReadOnlyList<ProductConfiguration> ProductConfigs,
    Action<PurchaseError?>? PurchasesInitialized = null,
    int StartPurchaseTimeoutInSeconds = 8)
{
    /// <summary>
    /// Base payload of each purchase; an entry with the same key in the purchase's own metadata
    /// wins.
    /// </summary>
    public IReadOnlyDictionary<string, string> CustomMetadata { get; init; } = new Dictionary<string, string>();
}
