namespace Qel.Modules;

/// <summary>The functions of <see cref="Iap"/>, for games that provide their own store.</summary>
public interface IIap
{
    event Action<Iap.IapEvent>? InitializedEvent;

    event Action<Iap.IapEvent>? ItemUpdateEvent;

    event Action<Iap.IapEvent>? ProductsUpdateEvent;

    event Action<Iap.Transaction>? PurchaseEvent;

    event Action<Iap.SubscriptionEvent>? SubscriptionUpdateEvent;

    event Action<Iap.ProductEvent>? ConsumeEvent;

    bool Initialized { get; }

    bool IsPayingUser { get; }

    bool CanMakePayments { get; }

    RevenueTracker? RevenueTracker { get; }

    void Initialize(IEnumerable<string> itemIds, IReadOnlyDictionary<string, string>? payload);

    void SetPayload(IReadOnlyDictionary<string, string>? payload);

    void Buy(string itemId, string placement, int quantity, IReadOnlyDictionary<string, string>? analyticsParameters);

    void BuySubscription(string itemId, string placement, string[] subscriptionIdsToReplace, IReadOnlyDictionary<string, string>? analyticsParameters);

    void UpdateSubscription();

    void ResetSubscriptionExpirations();

    void ConsumeItem(string itemId);

    bool HasProduct(string itemId);

    string? GetItemPrice(string itemId);

    float GetItemPriceNumerical(string itemId);

    IReadOnlyList<Iap.ProductInfo>? GetProductsList();

    void UpdateItems();

    void UpdateProducts();

    void MarkAsPayingUser();
}
