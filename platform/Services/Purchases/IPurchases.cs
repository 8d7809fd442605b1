using Orvalis.Platform.Purchases;

namespace Orvalis.Platform;

/// <summary>In-app purchases through the device's own store. Failures are <see cref="PurchaseError"/>s.</summary>
public interface IPurchases
{
    /// <summary>
    /// Raised for each purchase that no call of <see cref="Buy"/> is waiting for. The first listener also receives earlier
    /// ones. If no listener handles a purchase without an error, it is reported again at the next start.
    /// </summary>
    event Action<Purchase>? PendingPurchaseSucceeded;

    /// <summary>Raised when the device's store has received the money. The first listener also receives earlier payments.</summary>
    event Action<Purchase>? PaymentSucceeded;

    bool IsInitialized { get; }

    /// <summary>Buys a product or a subscription. The task is cancelled if another purchase is in progress.</summary>
    Task<Result<Purchase>> Buy(PurchaseParams purchase) => BuyAndReplace(purchase, null);

    /// <summary>Buys a product like <see cref="Buy"/>, and can replace a subscription.</summary>
    /// <param name="replacedSku">The subscription that the new one replaces, or null.</param>
    Task<Result<Purchase>> BuyAndReplace(PurchaseParams purchase, string? replacedSku);

    Task<Result<IReadOnlyList<Purchase>>> RestorePurchases();

    /// <summary>
    /// Returns the products with their local prices. Until the device's store has responded, these are the cached products of
    /// an earlier session.
    /// </summary>
    IReadOnlyList<Product> GetProductsList();

    /// <summary>Requests current prices from the device's store.</summary>
    Task<Result<LoadedProducts>> RequestProducts();
}
