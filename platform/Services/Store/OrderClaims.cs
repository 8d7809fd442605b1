using Catalog.Modules.Store;
using Engine.Services;
using Newtonsoft.Json;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>Delivers and closes orders that were paid for with real money.</summary>
internal sealed class OrderClaims(OrvalisPlatform platform, StoreServer server, IContentGiver contentGiver)
{
    /// <summary>The order ID and transaction ID of purchases that cost no real money.</summary>
    public const string NoOrder = "undefined";

    private const string OpenOrdersKey = "com.platform.store.orders.open";

    // How long the store waits for a payment to arrive before it offers currencies for real money again.
    private static readonly TimeSpan MaxPaymentDelay = TimeSpan.FromMinutes(10);

    // How long this device remembers an open order. A forgotten order that the server still lists would count as a new payment.
    private static readonly TimeSpan MaxOrderAge = TimeSpan.FromDays(30);

    /// <summary>
    /// The transactions whose content was delivered in this session. Prevents a purchase and a claim for the same transaction
    /// from both delivering the content.
    /// </summary>
    private readonly HashSet<string> _delivered = [];

    /// <summary>Orders that have been paid for and that the server has not closed yet, by transaction.</summary>
    private readonly Dictionary<string, OpenOrder> _openOrders = LoadOpenOrders(platform);

    /// <summary>The transactions whose orders the server is currently closing.</summary>
    private readonly HashSet<string> _closing = [];

    private DateTimeOffset Now => platform.Host.Settings.Clock.GetUtcNow();

    /// <summary>Stores an order that the player has paid for.</summary>
    public void AddOpenOrder(IapOrder order, Customer customer)
    {
        // Ignores delivered orders: the app store and the server may report a payment again after its order has been closed.
        if (order.TransactionId.Length > 0
            && !_delivered.Contains(order.TransactionId)
            && _openOrders.TryAdd(order.TransactionId, new OpenOrder(order, customer.AccountId, Now)))
            SaveOpenOrders();
    }

    /// <summary>Removes an order that no longer has to be claimed.</summary>
    public void RemoveOpenOrder(IapOrder order)
    {
        if (_openOrders.Remove(order.TransactionId))
            SaveOpenOrders();
    }

    /// <summary>Whether the player has recently paid for a currency but not received it yet.</summary>
    /// <param name="isKeptByService">
    /// Whether the wallet's service stores the balance. If so, a currency is pending until its order has been closed. Otherwise, it
    /// is pending until the game has received it.
    /// </param>
    public bool IsPending(string currency, bool isKeptByService) => FindOpenOrders().Any(open =>
        open.Order.Content?.Currencies.ContainsKey(currency) == true
        && (isKeptByService || !_delivered.Contains(open.Order.TransactionId))
        && IsYounger(open, MaxPaymentDelay));

    /// <summary>
    /// Tries again to close the orders whose content was delivered in this session. Until they are closed, the wallet's service
    /// does not count their currencies.
    /// </summary>
    public async Task CloseDeliveredOrders()
    {
        foreach (var (order, _, _) in FindOpenOrders().Where(open => _delivered.Contains(open.Order.TransactionId)).ToArray())
        {
            // Skips orders that another purchase or claim is closing, or has closed in the meantime.
            if (_closing.Contains(order.TransactionId) || !_openOrders.ContainsKey(order.TransactionId))
                continue;
            await Claim(order, deliversContent: false);
            platform.Find<IBalanceTracker>()?.MarkUncertain();
        }
    }

    /// <param name="deliversContent">Whether the order's content still has to be delivered.</param>
    public async Task<Result<Content>> Claim(IapOrder order, bool deliversContent)
    {
        AddOpenOrder(order, new Customer(platform));
        platform.Logger.LogDebug($"[Store] Claiming order with transaction {order.TransactionId}, SKU {order.Sku}, product {order.ProductId}.");
        platform.Report(() => new ClaimProductOrderStarted
        {
            OrderId = order.TransactionId,
            TransactionId = order.TransactionId,
            ProductId = order.ProductId ?? "",
            Sku = order.Sku,
        });
        if (deliversContent && order.Content == null)
            return Fail(order, "400", "OrderClaimingFailedToDeliverNullContent", "content is null", "content received to be claimed is null");
        if (deliversContent && Deliver(order.Content!, order.Id, order.TransactionId) is { } deliveryError)
            return Fail(order, "500", "OrderClaimingFailedToDeliverContent", deliveryError.Message, deliveryError.Source, deliveryError);
        _closing.Add(order.TransactionId);
        var response = await server.Call(StoreEndpoints.ClaimProductOrder, order);
        _closing.Remove(order.TransactionId);
        if (response.Exception is Error error)
            return Fail(order, "500", "OrderClaimingFailure", error.Message, error.Code);
        RemoveOpenOrder(order);
        platform.Report(() => new ClaimProductOrderSucceeded
        {
            OrderId = order.TransactionId,
            TransactionId = order.TransactionId,
            ProductId = order.Sku,
            Sku = order.Sku,
        });
        return response.Select(static claimed => claimed.ToContent());
    }

    /// <summary>Delivers content to the game, but only once per session for each transaction. Returns the game's exception, or null.</summary>
    public Exception? Deliver(Content content, string? orderId, string transactionId)
    {
        if (_delivered.Contains(transactionId))
            return null;
        try
        {
            contentGiver.Give(content with { Identification = new ContentIdentification(orderId, transactionId) });
            if (transactionId is not (NoOrder or ""))
                _delivered.Add(transactionId);
            return null;
        }
        catch (Exception error)
        {
            platform.Logger.LogError(error, "[Store] The game could not deliver the goods.");
            return error;
        }
    }

    /// <summary>Creates an error. If the game has thrown an exception, its details are included.</summary>
    public static Error CreateError(string code, string message, Dictionary<string, object?> details, Exception? thrown)
    {
        if (thrown != null)
            (details["ExceptionMessage"], details["ExceptionSource"], details["ExceptionStacktrace"]) = (thrown.Message, thrown.Source, thrown.StackTrace);
        return new Error(code, message, details);
    }

    private Result<Content> Fail(IapOrder order, string code, string message, string reason, string? internalCode, Exception? thrown = null)
    {
        platform.Report(() => new ClaimProductOrderFailed
        {
            OrderId = order.TransactionId,
            TransactionId = order.TransactionId,
            ProductId = order.Sku,
            Sku = order.Sku,
            ErrorCode = code,
            ErrorReason = message,
        });
        return Result<Content>.Error(CreateError(code, message, new()
        {
            ["Message"] = reason,
            ["InternalCode"] = internalCode,
            ["SKU"] = order.Sku,
            ["ProductID"] = order.ProductId,
            ["TransactionID"] = order.TransactionId,
            ["OrderID"] = order.Id,
            ["Content"] = order.Content,
        }, thrown));
    }

    private static Dictionary<string, OpenOrder> LoadOpenOrders(OrvalisPlatform platform)
    {
        try
        {
            return TolerantReader.Read<Dictionary<string, OpenOrder>>(platform.Host.Preferences.Get(OpenOrdersKey)) ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }

    /// <summary>Saves the open orders for the next start because players restart the game when something does not arrive.</summary>
    private void SaveOpenOrders()
    {
        platform.Host.Preferences.Set(OpenOrdersKey, JsonConvert.SerializeObject(_openOrders.Where(open => IsYounger(open.Value, MaxOrderAge)).ToDictionary()));
        platform.Host.Preferences.Save();
    }

    // The device's clock may have been set back, so the difference can be negative.
    private bool IsYounger(OpenOrder open, TimeSpan age) => (Now - open.Since).Duration() < age;

    /// <summary>Returns the open orders of the current player.</summary>
    private IEnumerable<OpenOrder> FindOpenOrders()
    {
        var customer = new Customer(platform);
        return _openOrders.Values.Where(open => customer.IsSignedIn && open.Account == customer.AccountId);
    }

    /// <param name="Since">When this device first learned about the payment.</param>
    private sealed record OpenOrder(IapOrder Order, string Account, DateTimeOffset Since);
}
