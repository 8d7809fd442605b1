using System.Collections.ObjectModel;
using System.Globalization;
using Newtonsoft.Json;

namespace Orvalis.Platform.Economy;

/// <summary>The catalogue of the store.</summary>
public sealed record StoreContent
{
    /// <summary>What can be paid for with real money, by the names that the device's store knows.</summary>
    public IReadOnlyDictionary<string, ProductSku> ProductSkus { get; init; } = new Dictionary<string, ProductSku>();

    public IReadOnlyList<Section> Sections { get; init; } = [];

    public IReadOnlyList<Product> Products { get; init; } = [];

    public RefundConversion RefundConversion { get; init; } = new();
}

public sealed record ProductSku(string Sku, double ReferencePrice, [property: JsonProperty("fallbackPrice")] string? Fallback, [property: JsonProperty("nonConsumable")] bool IsNonConsumable)
{
    public string Price => ReferencePrice.ToString(CultureInfo.CurrentCulture);
}

public sealed record Section(string? Id, IReadOnlyDictionary<string, object?>? Metadata);

/// <summary>Says what real money is worth in a currency of the game.</summary>
/// <param name="RealMoneyValue">What one of the currency costs; 0 when real money is not counted in it.</param>
public sealed record RefundConversion([property: JsonProperty("currency")] string CurrencyType = "", double RealMoneyValue = 0);

/// <summary>What the game's store sells; one that costs money stands for a product of the device's store.</summary>
public sealed record Product
{
    public string Id { get; init; } = "";

    public string Type { get; init; } = "";

    /// <summary>The offer that the product belongs to, and who made it; empty for the store's own products.</summary>
    public string OfferId { get; init; } = "";

    public string Source { get; init; } = "";

    public IReadOnlyList<string> SectionIds { get; init; } = [];

    public string? SectionId => SectionIds.FirstOrDefault();

    // Fails safe: a product that lost its price on the way is not sold, as it must not be free.
    [JsonProperty(Required = Required.Always)]
    public Price Price { get; init; } = new();

    /// <summary>What the device's store asks for it, as soon as that is known.</summary>
    public LocalizedPrice? LocalizedPrice { get; init; }

    /// <summary>The price to show when the device's store names none.</summary>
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

    /// <summary>Whether the store's server must look for it among the offers.</summary>
    internal bool IsOffer => Source is not ("" or "undefined");
}

/// <summary>A price in currencies of the game, or the name of a price in real money.</summary>
public sealed record Price
{
    private static readonly IReadOnlyDictionary<string, long> Nothing = ReadOnlyDictionary<string, long>.Empty;

    public string? Sku { get; init; }

    /// <summary>Empty when the product is free.</summary>
    public IReadOnlyDictionary<string, long> Currencies { get; init; } = Nothing;

    /// <summary>Whether the store's server has named a price, if only that there is none to pay.</summary>
    internal bool IsKnown => !string.IsNullOrEmpty(Sku) || !ReferenceEquals(Currencies, Nothing);
}

public sealed record LocalizedPrice(string Sku, string FormattedPrice, float PriceValue, string CurrencyCode);

/// <summary>What is bought in the game's store.</summary>
/// <param name="CustomMetadata">What servers are told with the purchase.</param>
public sealed record PurchaseParams(string ProductId, AnalyticsPlacement? AnalyticsPlacement = null, IReadOnlyDictionary<string, string>? CustomMetadata = null);

/// <param name="IsClaimed">Whether the player has the goods.</param>
public sealed record Order(string? Id, string? ProductId, bool IsClaimed);
