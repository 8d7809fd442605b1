using Orvalis.Platform.Purchases;

namespace Orvalis.Platform;

/// <summary>In-app purchases through the app store. A failed call returns a <see cref="PurchaseError"/>.</summary>
public interface IPurchases
{
    /// <summary>
    /// Raised for each purchase that no call to <see cref="Buy"/> is waiting for. The first listener also receives earlier
    /// ones. A purchase is reported again at the next start, unless a listener has handled it without an error.
    /// </summary>
    event Action<Purchase>? PendingPurchaseSucceeded;

    /// <summary>Raised when the app store has received the money. The first listener also receives earlier payments.</summary>
    event Action<Purchase>? PaymentSucceeded;

    bool IsInitialized { get; }

    /// <summary>Buys a product or a subscription. The task is cancelled if another purchase is in progress.</summary>
    Task<Result<Purchase>> Buy(PurchaseParams purchase) => BuyAndReplace(purchase, null);

    /// <summary>Buys a product like <see cref="Buy"/>, and can replace a subscription.</summary>
    /// <param name="replacedSku">The subscription that the new one replaces, or null.</param>
    Task<Result<Purchase>> BuyAndReplace(PurchaseParams purchase, string? replacedSku);

    Task<Result<IReadOnlyList<Purchase>>> RestorePurchases();

    /// <summary>
    /// Returns the products with their local prices. Until the app store has responded, these are the cached products of an
    /// earlier session.
    /// </summary>
    IReadOnlyList<Product> GetProductsList();

    /// <summary>Requests current prices from the app store.</summary>
    Task<Result<LoadedProducts>> RequestProducts();
}
