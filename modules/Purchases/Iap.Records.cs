using System.Globalization;
using Logging;

namespace Qel.Modules;

public static partial class Iap
{
    /// <summary>Why a purchase has failed.</summary>
    public enum TransactionError
    {
        None,
        Cancel,
        Fail,
        Pending,
        ProductAlreadyOwned,
    }

    /// <summary>The result of an operation in the store.</summary>
    public record IapEvent(bool Success, string? ErrorMessage = null);

    public record ProductEvent(bool Success, string ProductSku, string? TransactionId, string? ErrorMessage = null) : IapEvent(Success, ErrorMessage);

    /// <summary>The result of a purchase.</summary>
    public sealed record Transaction(bool Success, string ProductSku, string? TransactionId = null, string? ErrorMessage = null)
        : ProductEvent(Success, ProductSku, TransactionId, ErrorMessage)
    {
        public int Quantity { get; init; }

        public TransactionError Error { get; init; }

        /// <summary>The store's own name for the error.</summary>
        public string? ErrorCode { get; init; }

        public bool IsSubscription { get; init; }

        public DateTime SubscriptionExpiration { get; init; }
    }

    public sealed record SubscriptionEvent(string Sku, DateTime Expiration)
    {
        public bool IsActive => Expiration > AppDateTime.UtcNow;
    }

    /// <summary>The store's data about a product.</summary>
    /// <param name="Price">The price as the player sees it.</param>
    /// <param name="CurrencyCode">The currency's three-letter code.</param>
    public sealed record ProductInfo(string Name, string Sku, string Price, string CurrencyCode, float PriceValue, string ProductType)
    {
        private const int MicroUnits = 1_000_000;

        /// <summary>Reads a product from the store's text format. Returns null if the text is invalid.</summary>
        public static ProductInfo? DeserializeProductInfo(string? text)
        {
            if (string.IsNullOrEmpty(text))
                return Warn("IAP: missing or invalid product information from native call");
            if (text.Split(';') is not [var name, var sku, var price, var currency, .. var rest])
                return Warn("IAP: missing parameters coming from native call");
            _ = long.TryParse(rest.ElementAtOrDefault(0), NumberStyles.Integer, CultureInfo.InvariantCulture, out var micros);
            return new ProductInfo(name, sku, price, currency, (float)micros / MicroUnits, rest.ElementAtOrDefault(1) ?? "");
        }

        private static ProductInfo? Warn(string text)
        {
            Log.Current.Write(LogKind.Warning, text);
            return null;
        }
    }
}
