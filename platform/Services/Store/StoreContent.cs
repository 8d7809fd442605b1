using System.Collections.ObjectModel;
using System.Globalization;
using Newtonsoft.Json;

namespace Orvalis.Platform.Economy;

/// <summary>The store's catalogue.</summary>
public sealed record StoreContent
{
    /// <summary>The prices in real money, by their SKU in the app store.</summary>
    public IReadOnlyDictionary<string, ProductSku> ProductSkus { get; init; } = new Dictionary<string, ProductSku>();

    public IReadOnlyList<Section> Sections { get; init; } = [];

    public IReadOnlyList<Product> Products { get; init; } = [];

    public RefundConversion RefundConversion { get; init; } = new();
}

public sealed record ProductSku(
    string Sku,
    double ReferencePrice,
    [property: JsonProperty("fallbackPrice")] string? Fallback,
    [property: JsonProperty("nonConsumable")] bool IsNonConsumable)
{
    public string Price => ReferencePrice.ToString(CultureInfo.CurrentCulture);
}

public sealed record Section(string? Id, IReadOnlyDictionary<string, object?>? Metadata);

/// <summary>The exchange rate between real money and one of the game's currencies.</summary>
/// <param name="RealMoneyValue">The price of one unit of the currency, or 0 if real money is not converted.</param>
public sealed record RefundConversion([property: JsonProperty("currency")] string CurrencyType = "", double RealMoneyValue = 0);

/// <summary>A product of the game's store. If it costs real money, there is a corresponding product in the app store.</summary>
public sealed record Product
{
    public string Id { get; init; } = "";

    public string Type { get; init; } = "";

    /// <summary>The ID of the offer that the product belongs to, if any.</summary>
    public string OfferId { get; init; } = "";

    public string Source { get; init; } = "";

    public IReadOnlyList<string> SectionIds { get; init; } = [];

    public string? SectionId => SectionIds.FirstOrDefault();

    // Required because a product without a price would be free.
    [JsonProperty(Required = Required.Always)]
    public Price Price { get; init; } = new();

    /// <summary>The price in the app store, as soon as it is known.</summary>
    public LocalizedPrice? LocalizedPrice { get; init; }

    /// <summary>The price to show if the app store does not have one.</summary>
    public string? FallbackPrice { get; init; }

    public Content Content { get; init; } = new();

    public IReadOnlyDictionary<string, object?> Metadata { get; init; } = new Dictionary<string, object?>();

    public bool IsIap => !string.IsNullOrEmpty(Price.Sku);

    public bool IsSubscription { get; init; }

    public bool IsSupplyLimited { get; init; }

    public int InitialSupply { get; init; }

    public int Supply { get; init; }

    public bool IsTimeLimited { get; init; }

    [JsonProperty("availabilityStartTime")]
    public DateTimeOffset? AvailabilityStart { get; init; }

    [JsonProperty("availabilityEndTime")]
    public DateTimeOffset? AvailabilityEnd { get; init; }

    internal bool IsSoldOut => IsSupplyLimited && Supply < 1;

    /// <summary>Whether the store's server has to look for the product among the offers.</summary>
    internal bool IsOffer => Source is not ("" or "undefined");
}

/// <summary>A price in the game's currencies, or the SKU of a price in real money.</summary>
public sealed record Price
{
    private static readonly IReadOnlyDictionary<string, long> Nothing = ReadOnlyDictionary<string, long>.Empty;

    public string? Sku { get; init; }

    /// <summary>Empty if the product is free or costs real money.</summary>
    public IReadOnlyDictionary<string, long> Currencies { get; init; } = Nothing;

    /// <summary>Whether the store's server has specified a price. For a free product, it sends empty <see cref="Currencies"/>.</summary>
    internal bool IsKnown => !string.IsNullOrEmpty(Sku) || !ReferenceEquals(Currencies, Nothing);
}

public sealed record LocalizedPrice(string Sku, string FormattedPrice, float PriceValue, string CurrencyCode);

/// <summary>A request to buy a product in the game's store.</summary>
/// <param name="CustomMetadata">Additional data that the servers receive with the purchase.</param>
public sealed record PurchaseParams(
    string ProductId,
    AnalyticsPlacement? AnalyticsPlacement = null,
    IReadOnlyDictionary<string, string>? CustomMetadata = null);

/// <param name="IsClaimed">Whether the order had already been claimed when it was fetched.</param>
public sealed record Order(string? Id, string? ProductId, bool IsClaimed);
