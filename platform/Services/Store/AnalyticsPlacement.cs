/*
 * Names the place where a purchase starts, as a typed value whose text goes into reports; the
 * private constructor leaves the fixed values and Other as the ways to get one.
 */
namespace Orvalis.Platform.Economy;

/// <summary>Where in the game a purchase starts.</summary>
public sealed class AnalyticsPlacement
{
    private AnalyticsPlacement(string value) => Value = value;

    public static AnalyticsPlacement StoreListing { get; } = new("StoreListing");

    public static AnalyticsPlacement PiggyBank { get; } = new("PiggyBank");

    public static AnalyticsPlacement PopupPersonalOffer { get; } = new("PopupPersonalOffer");

    public static AnalyticsPlacement PopupRollingOffer { get; } = new("PopupRollingOffer");

    /// <summary>
    /// Checkout uses this for a currency purchase that has no placement.
    /// </summary>
    internal static AnalyticsPlacement OptimisticPurchaseCharging { get; } = new("OptimisticPurchaseCharging");

    internal static AnalyticsPlacement AdapterCurrencyConversion { get; } = new("AdapterCurrencyConversion");

    internal string Value { get; }

    /// <summary>
    /// Creates a new object on each call, so Other("PiggyBank") has the same Value as PiggyBank but
    /// is not equal to it.
    /// </summary>
    public static AnalyticsPlacement Other(string value) => new(value);
}
