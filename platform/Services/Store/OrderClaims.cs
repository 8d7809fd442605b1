using Catalog.Modules.Store;
using Orvalis.Platform.Utilities;

namespace Orvalis.Platform.Economy;

/// <summary>Closes orders that were paid for with real money.</summary>
internal sealed class OrderClaims(OrvalisPlatform platform, StoreServer server, IContentGiver contentGiver)
{
    /// <summary>Stands for the order and the payment of what costs no real money.</summary>
    public const string NoOrder = "undefined";

    /// <summary>Idempotency: the payments whose goods the player has got in this session. A purchase and a claim may be about the same one.</summary>
    private readonly HashSet<string> _delivered = [];

    /// <summary>Orders that the server did not close though the player has got their goods, by their payments.</summary>
    private readonly Dictionary<string, (IapOrder Order, Customer Customer)> _open = [];

    /// <summary>Tries again to close what the player has paid for in this session. Until then the wallet's service does not count its currencies.</summary>
    public async Task CloseOrders()
    {
        foreach (var (order, _) in _open.Values.Where(static open => open.Customer.IsHere).ToArray())
        {
            // Taken out first, so that a purchase at the same time does not ask for it too.
            if (!_open.Remove(order.TransactionId))
                continue;
            await Claim(order, deliversContent: false);
            platform.Find<IBalanceKeeper>()?.Doubt();
        }
    }

    /// <param name="deliversContent">Whether the player still has to get the goods.</param>
    public async Task<Result<Content>> Claim(IapOrder order, bool deliversContent)
    {
        var customer = new Customer(platform);
        platform.Logger.LogDebug($"[Store] Claiming order with transaction {order.TransactionId}, SKU {order.Sku}, product {order.ProductId}.");
        platform.Report(() => new ClaimProductOrderStarted { OrderId = order.TransactionId, TransactionId = order.TransactionId, ProductId = order.ProductId ?? "", Sku = order.Sku });
        if (deliversContent && order.Content == null)
            return Fail(order, "400", "OrderClaimingFailedToDeliverNullContent", "content is null", "content received to be claimed is null");
        if (deliversContent && Deliver(order.Content!, order.Id, order.TransactionId) is { } obstacle)
            return Fail(order, "500", "OrderClaimingFailedToDeliverContent", obstacle.Message, obstacle.Source, obstacle);
        var answer = await server.Ask(StoreEndpoints.ClaimProductOrder, order);
        if (answer.Exception is Error refusal)
        {
            _open[order.TransactionId] = (order, customer);
            return Fail(order, "500", "OrderClaimingFailure", refusal.Message, refusal.Code);
        }
        _open.Remove(order.TransactionId);
        platform.Report(() => new ClaimProductOrderSucceeded { OrderId = order.TransactionId, TransactionId = order.TransactionId, ProductId = order.Sku, Sku = order.Sku });
        return answer.Select(static claimed => claimed.ToContent());
    }

    /// <summary>Hands the goods to the game, exactly once for each payment; answers what kept it from taking them, or null.</summary>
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
            platform.Logger.LogError(error, "[Store] The game did not take the goods.");
            return error;
        }
    }

    /// <summary>Makes an error that also tells what the game has thrown, if it has.</summary>
    public static Error Describe(string code, string message, Dictionary<string, object?> details, Exception? thrown)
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
        return Result<Content>.Error(Describe(code, message, new()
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
}
