/*
 * Turns the store's text about a purchase into a record, from which StoreBinding builds its
 * events. Fields that can't be read get a fallback instead of causing an exception: the result
 * becomes FAILED, the subscription flag false and the expiration DateTime.MinValue.
 */
using System.Globalization;
using Logging;

namespace Qel.Modules;

/// <summary>The result of a purchase, as reported by the app store.</summary>
internal enum PurchaseResult
{
    SUCCESS = 0,
    SKU_INVALID = 1,
    FAILED = 2,
    PRODUCT_ALREADY_OWNED = 3,
    USER_CANCELED = 5,
    PURCHASE_PENDING = 6,
}

/// <summary>A purchase in the text format of the app store: seven fields, separated by semicolons.</summary>
internal sealed record PurchaseInfo(
    string Sku,
    string? OrderId,
    string? Token,
    bool IsSubscription,
    DateTime SubscriptionExpiration,
    string? ErrorCode,
    PurchaseResult Result)
{
    /// <summary>
    /// With fewer than seven fields, the result is FAILED whatever they contain. Split returns at
    /// least one element, so fields[0] exists even for an empty text.
    /// </summary>
    public static PurchaseInfo FromNativeString(string text) => text.Split(';') switch
    {
        [var sku, var order, var token, var subscription, var expiration, var error, var result, ..] =>
            new(sku, order, token, bool.TryParse(subscription, out var flag) && flag, DateFromEpochString(expiration), error, ParseResult(result)),
        var fields => new(fields[0], fields.ElementAtOrDefault(1), fields.ElementAtOrDefault(2), false, default, null, PurchaseResult.FAILED),
    };

    /// <summary>
    /// Accepts names in any case and also numbers, so "user_canceled" and "5" both give
    /// USER_CANCELED.
    /// </summary>
    private static PurchaseResult ParseResult(string text) =>
        Enum.TryParse<PurchaseResult>(text, ignoreCase: true, out var result) ? result : PurchaseResult.FAILED;

    private static DateTime DateFromEpochString(string text)
    {
        if (long.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var milliseconds))
            return DateTimeExtensions.FromEpoch(milliseconds / 1000);
        Log.Current.Write(LogKind.Error, "IAP: Couldn't parse to new subscription expiration date to float!");
        return DateTime.MinValue;
    }
}
