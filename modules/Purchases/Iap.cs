using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>In-app purchases in the store of the player's device.</summary>
public static partial class Iap
{
    /// <summary>Raised when the store is ready, or cannot be reached.</summary>
    public static event Action<IapEvent>? InitializedEvent
    {
        add => Impl?.InitializedEvent += value;
        remove => Impl?.InitializedEvent -= value;
    }

    /// <summary>Raised when it is known anew what the player owns.</summary>
    public static event Action<IapEvent>? ItemUpdateEvent
    {
        add => Impl?.ItemUpdateEvent += value;
        remove => Impl?.ItemUpdateEvent -= value;
    }

    /// <summary>Raised when products and prices are known anew.</summary>
    public static event Action<IapEvent>? ProductsUpdateEvent
    {
        add => Impl?.ProductsUpdateEvent += value;
        remove => Impl?.ProductsUpdateEvent -= value;
    }

    /// <summary>Raised when a purchase has ended; one that was interrupted may end long after, when the game runs again.</summary>
    public static event Action<Transaction>? PurchaseEvent
    {
        add => Impl?.PurchaseEvent += value;
        remove => Impl?.PurchaseEvent -= value;
    }

    public static event Action<SubscriptionEvent>? SubscriptionUpdateEvent
    {
        add => Impl?.SubscriptionUpdateEvent += value;
        remove => Impl?.SubscriptionUpdateEvent -= value;
    }

    public static event Action<ProductEvent>? ConsumeEvent
    {
        add => Impl?.ConsumeEvent += value;
        remove => Impl?.ConsumeEvent -= value;
    }

    public static bool Initialized => Impl is { Initialized: true };

    /// <summary>Whether the player has ever paid for something.</summary>
    public static bool IsPayingUser => Impl is { IsPayingUser: true };

    /// <summary>Whether this device lets the player pay.</summary>
    public static bool CanMakePayments => Impl is { CanMakePayments: true };

    public static RevenueTracker? RevenueTracker => Impl?.RevenueTracker;

    /// <summary>The store behind all of this: the device's own, unless a game brings another one. There is none any more when the program is ending.</summary>
    public static IIap? Impl
    {
        get => HostSlot?.Value ?? StoreBinding.Instance;
        set => HostSlot?.Value = value;
    }

    private static Slot<IIap>? HostSlot => EngineHost.Current?.Service<Slot<IIap>>();

    /// <summary>Opens the store; only the first call counts.</summary>
    /// <param name="itemIds">All products that the game sells.</param>
    public static void Initialize(IEnumerable<string> itemIds, IReadOnlyDictionary<string, string>? payload = null) => Impl?.Initialize(itemIds, payload);

    /// <summary>Sets what every later purchase carries.</summary>
    public static void SetPayload(IReadOnlyDictionary<string, string>? payload) => Impl?.SetPayload(payload);

    /// <summary>Lets the player buy one piece of a product; <see cref="PurchaseEvent"/> tells how it went.</summary>
    /// <param name="placement">Where in the game the player bought it.</param>
    public static void Buy(string itemId, string placement, int quantity = 1, IReadOnlyDictionary<string, string>? analyticsParameters = null) =>
        Impl?.Buy(itemId, placement, quantity, analyticsParameters);

    /// <summary>Lets the player pay for a product for a while; <see cref="PurchaseEvent"/> tells how it went.</summary>
    /// <param name="subscriptionIdsToReplace">Subscriptions that end when this one begins.</param>
    public static void BuySubscription(string itemId, string placement, string[]? subscriptionIdsToReplace = null, IReadOnlyDictionary<string, string>? analyticsParameters = null) =>
        Impl?.BuySubscription(itemId, placement, subscriptionIdsToReplace ?? [], analyticsParameters);

    /// <summary>Asks until when subscriptions last; <see cref="SubscriptionUpdateEvent"/> tells.</summary>
    public static void UpdateSubscription() => Impl?.UpdateSubscription();

    /// <summary>Forgets until when subscriptions lasted, so that it is told anew.</summary>
    public static void ResetSubscriptionExpirations() => Impl?.ResetSubscriptionExpirations();

    /// <summary>Uses up what was bought, so that it can be bought again.</summary>
    public static void ConsumeItem(string itemId) => Impl?.ConsumeItem(itemId);

    /// <summary>Whether the player owns a product that is not used up.</summary>
    public static bool HasProduct(string itemId) => Impl?.HasProduct(itemId) == true;

    /// <summary>The price as the player reads it; empty before the store is ready, null for a product that it does not sell.</summary>
    public static string? GetItemPrice(string itemId) => Impl?.GetItemPrice(itemId);

    public static float GetItemPriceNumerical(string itemId) => Impl?.GetItemPriceNumerical(itemId) ?? 0;

    public static IReadOnlyList<ProductInfo>? GetProductsList() => Impl?.GetProductsList();

    public static void UpdateItems() => Impl?.UpdateItems();

    public static void UpdateProducts() => Impl?.UpdateProducts();

    public static void MarkAsPayingUser() => Impl?.MarkAsPayingUser();
}
