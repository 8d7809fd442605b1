using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>In-app purchases in the store of the player's device.</summary>
public static partial class Iap
{
    /// <summary>Raised when the store is ready, or if it cannot be reached.</summary>
    public static event Action<IapEvent>? InitializedEvent
    {
        add => Impl?.InitializedEvent += value;
        remove => Impl?.InitializedEvent -= value;
    }

    /// <summary>Raised after the list of owned products was refreshed, even if that failed.</summary>
    public static event Action<IapEvent>? ItemUpdateEvent
    {
        add => Impl?.ItemUpdateEvent += value;
        remove => Impl?.ItemUpdateEvent -= value;
    }

    /// <summary>Raised after products and prices were refreshed, even if that failed.</summary>
    public static event Action<IapEvent>? ProductsUpdateEvent
    {
        add => Impl?.ProductsUpdateEvent += value;
        remove => Impl?.ProductsUpdateEvent -= value;
    }

    /// <summary>Raised with the result of a purchase. After an interruption, this can be much later, when the game runs again.</summary>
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

    /// <summary>Whether the player can make purchases on this device.</summary>
    public static bool CanMakePayments => Impl is { CanMakePayments: true };

    public static RevenueTracker? RevenueTracker => Impl?.RevenueTracker;

    /// <summary>The store that this class uses: the store of the device, unless the game provides another one. Can be null while the program exits.</summary>
    public static IIap? Impl
    {
        get => HostSlot?.Value ?? StoreBinding.Instance;
        set => HostSlot?.Value = value;
    }

    private static Slot<IIap>? HostSlot => EngineHost.Current?.Service<Slot<IIap>>();

    /// <summary>Connects to the app store. Only the first call has an effect.</summary>
    /// <param name="itemIds">The ids of all products that the game sells.</param>
    public static void Initialize(IEnumerable<string> itemIds, IReadOnlyDictionary<string, string>? payload = null) => Impl?.Initialize(itemIds, payload);

    /// <summary>Sets the data that is added to all later purchases.</summary>
    public static void SetPayload(IReadOnlyDictionary<string, string>? payload) => Impl?.SetPayload(payload);

    /// <summary>Starts the purchase of a product. <see cref="PurchaseEvent"/> reports the result.</summary>
    /// <param name="placement">Where in the game the purchase was started.</param>
    public static void Buy(string itemId, string placement, int quantity = 1, IReadOnlyDictionary<string, string>? analyticsParameters = null) =>
        Impl?.Buy(itemId, placement, quantity, analyticsParameters);

    /// <summary>Starts the purchase of a subscription. <see cref="PurchaseEvent"/> reports the result.</summary>
    /// <param name="subscriptionIdsToReplace">Subscriptions that end when this one starts.</param>
    public static void BuySubscription(
        string itemId, string placement, string[]? subscriptionIdsToReplace = null, IReadOnlyDictionary<string, string>? analyticsParameters = null) =>
        Impl?.BuySubscription(itemId, placement, subscriptionIdsToReplace ?? [], analyticsParameters);

    /// <summary>Requests the expiry dates of subscriptions. <see cref="SubscriptionUpdateEvent"/> reports those that it has not reported yet.</summary>
    public static void UpdateSubscription() => Impl?.UpdateSubscription();

    /// <summary>Makes <see cref="SubscriptionUpdateEvent"/> report all expiry dates again.</summary>
    public static void ResetSubscriptionExpirations() => Impl?.ResetSubscriptionExpirations();

    /// <summary>Consumes a purchase so that the player can buy the product again.</summary>
    public static void ConsumeItem(string itemId) => Impl?.ConsumeItem(itemId);

    /// <summary>Returns whether the player owns a product and has not consumed it.</summary>
    public static bool HasProduct(string itemId) => Impl?.HasProduct(itemId) == true;

    /// <summary>Returns the price as the player sees it: empty until the store is ready, and null if the store does not sell the product.</summary>
    public static string? GetItemPrice(string itemId) => Impl?.GetItemPrice(itemId);

    public static float GetItemPriceNumerical(string itemId) => Impl?.GetItemPriceNumerical(itemId) ?? 0;

    public static IReadOnlyList<ProductInfo>? GetProductsList() => Impl?.GetProductsList();

    public static void UpdateItems() => Impl?.UpdateItems();

    public static void UpdateProducts() => Impl?.UpdateProducts();

    public static void MarkAsPayingUser() => Impl?.MarkAsPayingUser();
}
