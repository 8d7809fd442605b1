using Newtonsoft.Json;
using Orvalis.Platform.Networking;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Economy;

internal static class StoreEndpoints
{
    // The keys in a payment's metadata that identify the product, the tenant and the account that has paid.
    public const string ProductIdKey = "__orvalis_platform_productid";
    public const string TenantIdKey = "__orvalis_platform_tenantid";
    public const string AccountIdKey = "__orvalis_platform_accountid";

    public static readonly Endpoint<object?, StoreContentResponse> GetStoreContent = Endpoint.Get<object?, StoreContentResponse>("/v1/store-content");

    public static readonly Endpoint<object?, PendingOrders> GetPendingOrders = Endpoint.Get<object?, PendingOrders>("/v1/orders/pending");

    public static readonly Endpoint<Product, object> CreateIntentToBuy = Endpoint.Post<Product, object>(
        static product => product.IsOffer ? "/v1/offers/purchase-intentions" : "/v1/purchase-intentions",
        static product =>
        {
            var purchaseIntention = new { productId = product.Id, product.Price.Sku };
            return product.IsOffer ? new { purchaseIntention, offerId = GetOfferId(product), product.Source } : new { purchaseIntention };
        });

    public static readonly Endpoint<(Product Product, PurchaseParams Purchase), ContentResponse> BuyProduct =
        Endpoint.Post<(Product Product, PurchaseParams Purchase), ContentResponse>(
            static request => request.Product.IsOffer ? "/v1/offers/products/buy" : "/v1/products/buy",
            static request => request.Product.IsOffer
                ? new { productId = request.Product.Id, offerId = GetOfferId(request.Product), request.Product.Source, request.Purchase.CustomMetadata }
                : new
                {
                    productId = request.Product.Id,
                    customMetadata = new Dictionary<string, string>(request.Purchase.CustomMetadata ?? new Dictionary<string, string>())
                    {
                        [ProductIdKey] = request.Product.Id,
                    },
                }) with
        { IsSentOnce = true };

    public static readonly Endpoint<IapOrder, ContentResponse> ClaimProductOrder = Endpoint.Put<IapOrder, ContentResponse>(
        static _ => "/v1/orders/iap/claim",
        static order => new { order.TransactionId, order.ProductId });

    public static readonly Endpoint<string, object> Subscribe = Endpoint.Post<string, object>("/v1/subscriptions", static sku => new { sku });

    public static readonly Endpoint<string, object> RenewSubscription = Endpoint.Post<string, object>(
        "/v1/subscriptions/renew",
        static transactionId => new { transactionId });

    public static readonly Endpoint<string, object> EndSubscription = Endpoint.Put<string, object>(
        static _ => "/v1/subscriptions/end",
        static transactionId => new { transactionId });

    public static readonly Endpoint<string, object> RestoreSubscription = Endpoint.Put<string, object>(
        static _ => "/v1/subscriptions/restore",
        static transactionId => new { transactionId });

    private static string GetOfferId(Product product) => product.OfferId.Length > 0 ? product.OfferId : "undefined";
}

internal sealed record StoreContentResponse(StoreDocument StoreContent);

internal sealed record ContentResponse(PaidContent? Content)
{
    public Content ToContent() => Content?.ToContent() ?? new Content();
}

/// <summary>The catalogue in the format of the store's server.</summary>
internal sealed record StoreDocument
{
    [JsonConverter(typeof(LenientListConverter<ProductSku>))]
    public IReadOnlyList<ProductSku> ProductSkus { get; init; } = [];

    [JsonConverter(typeof(LenientListConverter<Section>))]
    public IReadOnlyList<Section> Sections { get; init; } = [];

    [JsonConverter(typeof(LenientListConverter<Product>))]
    public IReadOnlyList<Product> Products { get; init; } = [];

    [JsonConverter(typeof(LenientListConverter<SubscriptionSku>))]
    public IReadOnlyList<SubscriptionSku> SubscriptionSkus { get; init; } = [];

    public RefundConversion RefundConversion { get; init; } = new();

    /// <summary>Converts the catalogue to the format for games. Leaves out products whose price is missing.</summary>
    public StoreContent ToStoreContent()
    {
        var skus = new Dictionary<string, ProductSku>();
        foreach (var sku in ProductSkus.Where(static sku => sku.Sku.Length > 0))
            skus[sku.Sku] = sku;
        return new StoreContent
        {
            ProductSkus = skus,
            Sections = Sections,
            Products = [.. Products.Where(static product => product.Price.IsKnown).Select(product => product with
            {
                IsSubscription = SubscriptionSkus.Any(subscription => subscription.Sku == product.Price.Sku),
                FallbackPrice = ProductSkus.FirstOrDefault(sku => sku.Sku == product.Price.Sku)?.Fallback,
            })],
            RefundConversion = RefundConversion,
        };
    }
}

internal sealed record SubscriptionSku(string Sku);

internal sealed record PendingOrders
{
    [JsonConverter(typeof(LenientListConverter<PendingOrder>))]
    public IReadOnlyList<PendingOrder> Orders { get; init; } = [];

    /// <summary>The orders that were paid for with real money.</summary>
    public IEnumerable<IapOrder> IapOrders => Orders.Select(static order => order.ToIapOrder()).OfType<IapOrder>();

    /// <summary>Returns all orders of a known type, starting with those that were paid for with real money.</summary>
    public IReadOnlyList<Order> ToList() =>
    [
        .. IapOrders.Select(static order => order.ToOrder()),
        .. Orders
            .Where(static order => order is { IapOrder: null, MetagameOrder: not null })
            .Select(static order => new Order(order.Id, order.ProductId, order.Claimed == true)),
    ];
}

/// <summary>
/// An order in the format of the store's server. Most values are optional because players must get what they have paid for,
/// even if something is missing.
/// </summary>
internal sealed record PendingOrder(string? Id, string? ProductId, bool? Claimed, PaidContent? Content, IapOrder? IapOrder, object? MetagameOrder)
{
    public IapOrder? ToIapOrder() =>
        IapOrder == null ? null : IapOrder with { Id = Id, ProductId = ProductId, IsClaimed = Claimed == true, Content = Content?.ToContent() };
}

/// <summary>
/// Content that the player has paid for. Invalid items and missing amounts are skipped, and the player receives the rest. In
/// the catalogue, a product with such an error is not sold at all.
/// </summary>
internal sealed record PaidContent
{
    public IReadOnlyDictionary<string, long?> Currencies { get; init; } = new Dictionary<string, long?>();

    [JsonConverter(typeof(LenientListConverter<Item>))]
    public IReadOnlyList<Item> Items { get; init; } = [];

    public Content ToContent() => new()
    {
        Currencies = Currencies.Where(static currency => currency.Value != null).ToDictionary(
            static currency => currency.Key,
            static currency => currency.Value!.Value),
        Items = Items,
    };
}

/// <summary>An order that was paid for with real money.</summary>
internal sealed record IapOrder
{
    public string? Id { get; init; }

    public string? ProductId { get; init; }

    public bool IsClaimed { get; init; }

    [JsonProperty("refunded")]
    public bool IsRefunded { get; init; }

    /// <summary>The ID of the payment in the app store.</summary>
    public string TransactionId { get; init; } = "";

    public string Sku { get; init; } = "";

    public Content? Content { get; init; }

    public Order ToOrder() => new(Id, ProductId, IsClaimed);
}
