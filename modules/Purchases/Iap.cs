namespace Qel.Modules;

/// <summary>Buys for real money in the store of the player's device.</summary>
public static partial class Iap
{
    /// <summary>Raised when the store is ready, or cannot be reached.</summary>
    public static event Action<IapEvent>? InitializedEvent
    {
        add => Own?.InitializedEvent += value;
        remove => Own?.InitializedEvent -= value;
    }

    /// <summary>Raised when it is known anew what the player owns.</summary>
    public static event Action<IapEvent>? ItemUpdateEvent
    {
        add => Own?.ItemUpdateEvent += value;
        remove => Own?.ItemUpdateEvent -= value;
    }

    /// <summary>Raised when products and prices are known anew.</summary>
    public static event Action<IapEvent>? ProductsUpdateEvent
    {
        add => Own?.ProductsUpdateEvent += value;
        remove => Own?.ProductsUpdateEvent -= value;
    }

    /// <summary>Raised when a purchase has ended; one that was interrupted may end long after, when the game runs again.</summary>
    public static event Action<Transaction>? PurchaseEvent
    {
        add => Own?.PurchaseEvent += value;
        remove => Own?.PurchaseEvent -= value;
    }

    public static event Action<SubscriptionEvent>? SubscriptionUpdateEvent
    {
        add => Own?.SubscriptionUpdateEvent += value;
        remove => Own?.SubscriptionUpdateEvent -= value;
    }

    public static event Action<ProductEvent>? ConsumeEvent
    {
        add => Own?.ConsumeEvent += value;
        remove => Own?.ConsumeEvent -= value;
    }

    public static bool Initialized => Own is { Initialized: true };

    /// <summary>Whether the player has ever paid for something.</summary>
    public static bool IsPayingUser => Own is { IsPayingUser: true };

    /// <summary>Whether this device lets the player pay.</summary>
    public static bool CanMakePayments => Own is { CanMakePayments: true };

    public static RevenueTracker? RevenueTracker => Own?.RevenueTracker;

    // There is none any more when the program is ending.
    private static StoreBinding? Own => StoreBinding.Instance;

    /// <summary>Opens the store; only the first call counts.</summary>
    /// <param name="itemIds">All products that the game sells.</param>
    public static void Initialize(IEnumerable<string> itemIds, IReadOnlyDictionary<string, string>? payload = null) => Own?.Initialize(itemIds, payload);

    /// <summary>Sets what every later purchase carries.</summary>
    public static void SetPayload(IReadOnlyDictionary<string, string>? payload) => Own?.SetPayload(payload);

    /// <summary>Lets the player buy one piece of a product; <see cref="PurchaseEvent"/> tells how it went.</summary>
    /// <param name="placement">Where in the game the player bought it.</param>
    public static void Buy(string itemId, string placement, int quantity = 1, IReadOnlyDictionary<string, string>? analyticsParameters = null) =>
        Own?.Buy(itemId, placement, quantity, analyticsParameters);

    /// <summary>Lets the player pay for a product for a while; <see cref="PurchaseEvent"/> tells how it went.</summary>
    /// <param name="subscriptionIdsToReplace">Subscriptions that end when this one begins.</param>
    public static void BuySubscription(string itemId, string placement, string[]? subscriptionIdsToReplace = null, IReadOnlyDictionary<string, string>? analyticsParameters = null) =>
        Own?.BuySubscription(itemId, placement, subscriptionIdsToReplace ?? [], analyticsParameters);

    /// <summary>Asks until when subscriptions last; <see cref="SubscriptionUpdateEvent"/> tells.</summary>
    public static void UpdateSubscription() => Own?.UpdateSubscription();

    /// <summary>Forgets until when subscriptions lasted, so that it is told anew.</summary>
    public static void ResetSubscriptionExpirations() => Own?.ResetSubscriptionExpirations();

    /// <summary>Uses up what was bought, so that it can be bought again.</summary>
    public static void ConsumeItem(string itemId) => Own?.ConsumeItem(itemId);

    /// <summary>Whether the player owns a product that is not used up.</summary>
    public static bool HasProduct(string itemId) => Own?.HasProduct(itemId) == true;

    /// <summary>The price as the player reads it; empty before the store is ready, null for a product that it does not sell.</summary>
    public static string? GetItemPrice(string itemId) => Own?.GetItemPrice(itemId);

    public static float GetItemPriceNumerical(string itemId) => Own?.GetItemPriceNumerical(itemId) ?? 0;

    public static IReadOnlyList<ProductInfo>? GetProductsList() => Own?.GetProductsList();

    public static void UpdateItems() => Own?.UpdateItems();

    public static void UpdateProducts() => Own?.UpdateProducts();

    public static void MarkAsPayingUser() => Own?.MarkAsPayingUser();
}
