using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Purchases;

/// <summary>A product of the device's store; the game's store has products of its own.</summary>
/// <param name="Price">As the device's store writes it.</param>
public sealed record Product(string Sku, string Name, string Price, float PriceValue, string CurrencyCode, ProductType ProductType);

/// <param name="UnavailableProducts">Those that the device's store does not know.</param>
public sealed record LoadedProducts(IReadOnlyList<Product> Products, IReadOnlyList<string> UnavailableProducts);

public sealed record Purchase(string Sku, string OrderId, DateTimeOffset? ExpirationDate = null);

/// <summary>What is bought from the device's store.</summary>
/// <param name="PurchaseLocation">Where in the game it begins.</param>
public sealed record PurchaseParams(string Sku, string PurchaseLocation = "")
{
    /// <summary>What servers are told with the purchase.</summary>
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

/// <summary>The error of a failed purchase.</summary>
public sealed class PurchaseError(PurchaseErrorType error, string? reason) : Error(error.ToString(), reason)
{
    public PurchaseErrorType Error { get; } = error;

    public string Reason => Message;

    public override string ToString() => $"{Error}: {Reason}";
}
