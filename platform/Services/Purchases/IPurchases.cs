using Orvalis.Platform.Purchases;

namespace Orvalis.Platform;

/// <summary>In-app purchases through the device's own store. Failures are <see cref="PurchaseError"/>s.</summary>
public interface IPurchases
{
    /// <summary>Raised for what was bought while no purchase of it was under way, even before anybody listened. What no listener takes without an error comes again at the next start.</summary>
    event Action<Purchase>? PendingPurchaseSucceeded;

    /// <summary>Raised when the device's store has the money, even before anybody listened.</summary>
    event Action<Purchase>? PaymentSucceeded;

    bool IsInitialized { get; }

    /// <summary>Buys a product or a subscription. The task is cancelled when another purchase is under way.</summary>
    Task<Result<Purchase>> Buy(PurchaseParams purchase) => BuyAndReplace(purchase, null);

    /// <summary>Buys as <see cref="Buy"/> does.</summary>
    /// <param name="replacedSku">The subscription that ends for this one.</param>
    Task<Result<Purchase>> BuyAndReplace(PurchaseParams purchase, string? replacedSku);

    Task<Result<IReadOnlyList<Purchase>>> RestorePurchases();

    /// <summary>The products with their prices at this device; before the store has answered, those of the last start.</summary>
    IReadOnlyList<Product> GetProductsList();

    /// <summary>Asks the device's store for new prices.</summary>
    Task<Result<LoadedProducts>> RequestProducts();
}
