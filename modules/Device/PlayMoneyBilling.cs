using System.Globalization;
using Engine;
using Engine.Loop;
using Newtonsoft.Json;

namespace Qel.Modules.Device;

/// <summary>
/// Simulates the store for the platform's purchases. Players pay with play money. Orders are stored before they are paid for, and
/// reported again at each start until the game has finished them.
/// </summary>
public sealed class PlayMoneyBilling(EngineHost host)
{
    private const string Listener = "QelBillingManagerBinding";
    private const string Pending = "PURCHASE_PENDING;Another person must approve the payment first.";

    private readonly JsonFile<List<Order>> _file = new(host, "play_money_billing.json");
    private List<Order> _orders = [];
    private string[] _products = [];
    private string[] _consumables = [];

    private PlayMoney PlayMoney => host.Service<PlayMoney>();

    private IReadOnlyDictionary<string, PlayMoneyProduct> Prices => PlayMoney.Products;

    public void Init(string[] products, string[] consumables, string[] enabledServices, bool unused, string deviceId)
    {
        _orders = _file.Read();
        (_products, _consumables) = (products, consumables);
        RequestProducts();
        // In this simulation, pending payments are approved when the game starts again.
        _orders.RemoveAll(order => order.IsPending && !PlayMoney.HasPaid(order.Id));
        foreach (var order in _orders.FindAll(static order => order.IsPending))
            ConfirmPayment(order);
        RemoveExpiredSubscriptions();
        foreach (var order in _orders.Where(static order => !order.IsFinished))
            SendToGame("onPurchaseSuccess", order.Describe());
    }

    public void SetCustomPlayerId(string playerId)
    {
    }

    public void SetCustomPayload(Dictionary<string, string> payload)
    {
    }

    public void RequestProducts() => SendToGame("onProductsUpdateFinished", string.Join('|', _products.Where(product => !Prices.ContainsKey(product))));

    public string GetProductsList() => string.Join('|', _products.Where(Prices.ContainsKey).Select(product => Describe(product, Prices[product])));

    public void BuyProduct(string product, string location) => Sell(product, null).Detach();

    public void BuySubscription(string product, string location, string? replaced) => Sell(product, replaced).Detach();

    /// <summary>Finishes an order. Removes consumable products so that the player can buy them again.</summary>
    public void FinishTransaction(string product, bool isRestored)
    {
        _orders =
        [
            .. _orders
                .Where(order => order.Product != product || !_consumables.Contains(product))
                .Select(order => order.Product == product ? order with { IsFinished = true } : order),
        ];
        _file.Write(_orders);
    }

    public void RestorePurchases()
    {
        RemoveExpiredSubscriptions();
        SendToGame("onPurchasesRestoreFinished", JsonConvert.SerializeObject(new
        {
            Success = true,
            RestoredPurchases = _orders
                .Where(static order => order.IsFinished)
                .Select(static order => new { Sku = order.Product, OrderId = order.Id, ExpirationDate = order.Expires }),
        }));
    }

    private async Task Sell(string product, string? replaced)
    {
        if (!Prices.TryGetValue(product, out var price))
        {
            SendToGame("onPurchaseError", "SKU_INVALID;There is no such product.");
            return;
        }
        RemoveExpiredSubscriptions();
        if (_orders.Find(order => order.Product == product) is { } existing)
        {
            SendToGame(existing.IsPending ? "onPurchaseError" : "onPurchaseSuccess", existing.IsPending ? Pending : existing.Describe());
            return;
        }
        var order = new Order(Guid.NewGuid().ToString(), product, IsPending: true, Replaces: replaced);
        var answer = await PlayMoney.Pay(price, order.Id, () =>
        {
            _orders.Add(order);
            return _file.Write(_orders);
        });
        if (answer == PlayMoneyAnswer.Paid)
        {
            SendToGame("onPurchaseSuccess", ConfirmPayment(order).Describe());
            return;
        }
        // Removes the stored order because it was not paid for.
        if (answer == PlayMoneyAnswer.Declined && _orders.Remove(order))
            _file.Write(_orders);
        SendToGame("onPurchaseError", answer switch
        {
            PlayMoneyAnswer.Cancelled => "USER_CANCELED;The player cancelled the payment.",
            PlayMoneyAnswer.Pending => Pending,
            _ => "FAILED;The bank rejected the payment.",
        });
    }

    /// <summary>Marks an order as paid. If it is for a subscription, the subscription period starts now.</summary>
    private Order ConfirmPayment(Order order)
    {
        var expires = Prices.GetValueOrDefault(order.Product)?.Days is > 0 and var days
            ? host.Settings.Clock.GetUtcNow().AddDays(days).ToUnixTimeMilliseconds()
            : 0;
        var paid = order with { IsPending = false, Expires = expires };
        _orders[_orders.IndexOf(order)] = paid;
        _orders.RemoveAll(previous => previous.Expires > 0 && previous.Product == order.Replaces && previous.Product != order.Product);
        _file.Write(_orders);
        SendToGame("OnPaymentOk", paid.Describe());
        return paid;
    }

    /// <summary>Removes finished orders of expired subscriptions so that players can subscribe again.</summary>
    private void RemoveExpiredSubscriptions() =>
        _orders.RemoveAll(order => order is { IsFinished: true, Expires: > 0 } && order.Expires <= host.Settings.Clock.GetUtcNow().ToUnixTimeMilliseconds());

    private static string Describe(string id, PlayMoneyProduct product) =>
        string.Create(CultureInfo.InvariantCulture, $"{product.Name};{id};{product.PriceText};USD;{product.Price}");

    private void SendToGame(string method, string message) => host.Phone.Send(Listener, method, message);

    /// <param name="IsPending">Whether the payment has not been confirmed yet.</param>
    /// <param name="Expires">When a subscription ends, as Unix time in milliseconds. 0 for other products and for pending payments.</param>
    /// <param name="Replaces">The subscription that this one replaces.</param>
    private sealed record Order(string Id, string Product, bool IsFinished = false, bool IsPending = false, long Expires = 0, string? Replaces = null)
    {
        public string Describe() => $"{Product};{Id};{Expires}";
    }
}
