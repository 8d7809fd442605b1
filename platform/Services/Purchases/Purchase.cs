using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Purchases;

/// <summary>A product in the app store. The game's store has a type of the same name for its own products.</summary>
/// <param name="Price">The price as the app store formats it.</param>
public sealed record Product(string Sku, string Name, string Price, float PriceValue, string CurrencyCode, ProductType ProductType);

/// <param name="UnavailableProducts">The products that the app store does not know.</param>
public sealed record LoadedProducts(IReadOnlyList<Product> Products, IReadOnlyList<string> UnavailableProducts);

public sealed record Purchase(string Sku, string OrderId, DateTimeOffset? ExpirationDate = null);

/// <summary>A request to buy a product in the app store.</summary>
/// <param name="PurchaseLocation">Where in the game the purchase starts.</param>
public sealed record PurchaseParams(string Sku, string PurchaseLocation = "")
{
    /// <summary>Additional data that the app store receives for the purchase.</summary>
    public IReadOnlyDictionary<string, string> CustomMetadata { get; init; } = new Dictionary<string, string>();
}

public enum PurchaseErrorType
{
    AlreadyInitialized,
    NotInitialized,
    FailedToInitialize,
    ProductsRetrievalFailed,
    UserCanceled,
    ProductNotLoaded,
    PaymentFailed,
    PurchasePending,
    [Obsolete("This error type is not sent anymore, all cases of ProductAlreadyOwned are now considered a successful purchase.")]
    ProductAlreadyOwned,
    PurchaseRestoreFailed,
    ReceiptValidationFailed,
    InvalidReceipt,
}

public sealed class PurchaseError(PurchaseErrorType error, string? reason) : Error(error.ToString(), reason)
{
    public PurchaseErrorType Error { get; } = error;

    public string Reason => Message;

    public override string ToString() => $"{Error}: {Reason}";
}
