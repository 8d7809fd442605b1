using System.Globalization;
using System.Text;
using Engine;
using Engine.Loop;
using Engine.Services;
using Logging;
using Newtonsoft.Json;

namespace Qel.Modules.Device;

/// <summary>
/// Stands in for the store of a phone: players pay with play money. Write-ahead: an order is written down before
/// anything else, then reported to the game's server until that has answered, then handed to the game until that has
/// used it up.
/// </summary>
public sealed class PlayMoneyStore
{
    private const string Listener = "QelBillingManagerBinding";
    private const int MicroUnits = 1_000_000;
    private const double FirstPause = 1, MaxPause = 64;

    private static readonly Uri Server = new("https://store.qel.example/purchases");

    private readonly EngineHost _host;
    private readonly JsonFile<Books> _file;
    private readonly Books _books;
    private readonly HashSet<string> _announced = [];
    private readonly HashSet<string> _toldExpirations = [];
    private string _player = "";
    private bool _open;

    public PlayMoneyStore(EngineHost host)
    {
        _host = host;
        _file = new JsonFile<Books>(host, "play_money_store.json");
        _books = _file.Read();
        foreach (var order in _books.Orders.Where(static o => o.Stage != Stage.Credited).ToArray())
            Credit(order).Detach();
    }

    private PlayMoney PlayMoney => _host.Service<PlayMoney>();

    private IReadOnlyDictionary<string, PlayMoneyProduct> Products => PlayMoney.Products;

    public void Init(string[] productIds, bool debug)
    {
        _open = true;
        Tell("onBillingStarted", "true");
        UpdateProducts();
        UpdatePurchases();
    }

    public void SetCustomPlayerId(string playerId)
    {
    }

    public void SetCustomPayload(Dictionary<string, string> payload) => _player = payload.GetValueOrDefault("playerId", _player);

    public void UpdateProducts() => Tell("onProductsUpdateFinished", "true");

    public void UpdatePurchases()
    {
        foreach (var order in _books.Orders.Where(static o => o.Stage == Stage.Credited))
            Announce(order);
        EndSubscriptions(static o => o.Expires <= AppDateTime.UtcNow);
        Tell("onPurchasesUpdateFinished", "true");
    }

    public void ResetSubscriptionExpirations()
    {
        _toldExpirations.Clear();
        UpdatePurchases();
    }

    public void BuyProduct(string productId, string placement, Dictionary<string, string> parameters) => Sell(productId, []).Detach();

    /// <summary>Sells a product that lasts some days; nobody pays for a second time unasked.</summary>
    public void BuySubscription(string productId, string placement, Dictionary<string, string> parameters, string[] replaced) => Sell(productId, replaced).Detach();

    public void Consume(string productId)
    {
        var order = _books.Orders.Find(o => o.Product == productId && o.Stage == Stage.Credited && o.Expires == null);
        if (order != null)
        {
            _books.Orders.Remove(order);
            _file.Write(_books);
        }
        Tell("onConsumeFinished", $"{productId};{order?.Id};{order != null}");
    }

    public string GetPurchase(string productId) =>
        _books.Orders.Find(o => o.Product == productId && o.Stage == Stage.Credited) is { } order ? order.Describe() : "";

    public string GetProduct(string productId) => Products.TryGetValue(productId, out var product) ? Describe(productId, product) : "";

    public string GetProductsList() => string.Join('|', Products.Select(static p => Describe(p.Key, p.Value)));

    public bool IsPayingUser() => _books.HasPaid;

    public void MarkPayingUser()
    {
        _books.HasPaid = true;
        _file.Write(_books);
    }

    public bool IsAvailable() => PlayMoney.Ask != null;

    private async Task Sell(string productId, string[] replaced)
    {
        EndSubscriptions(static o => o.Expires <= AppDateTime.UtcNow);
        if (!Products.TryGetValue(productId, out var product))
        {
            Finish(productId, "SKU_INVALID");
            return;
        }
        if (_books.Orders.Exists(o => o.Product == productId))
        {
            Finish(productId, "PRODUCT_ALREADY_OWNED");
            return;
        }
        var answer = _player.Length > 0 ? await PlayMoney.Pay(product) : PlayMoneyAnswer.Declined;
        if (answer is PlayMoneyAnswer.Paid or PlayMoneyAnswer.Pending)
        {
            var order = new Order(Guid.NewGuid().ToString(), productId, _player, answer == PlayMoneyAnswer.Paid ? Stage.Paid : Stage.Pending) { Replaces = replaced };
            _books.Orders.Add(order);
            if (!_file.Write(_books))
            {
                // Rolls back: a payment that could be forgotten must not be taken.
                _books.Orders.Remove(order);
                PlayMoney.Purse?.GiveBack(product.Price);
                answer = PlayMoneyAnswer.Declined;
            }
            else if (order.Stage == Stage.Paid)
            {
                await Credit(order);
                return;
            }
        }
        Finish(productId, answer switch
        {
            PlayMoneyAnswer.Cancelled => "USER_CANCELED",
            PlayMoneyAnswer.Pending => "PURCHASE_PENDING",
            _ => "FAILED",
        });
    }

    /// <summary>Lets the game's server give the player what was paid for. Idempotent, as the server knows orders by their ids.</summary>
    private async Task Credit(Order order)
    {
        var body = Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(new { playerId = order.Player, productId = order.Product, orderId = order.Id }));
        for (var pause = FirstPause; ; pause = Math.Min(pause * 2, MaxPause))
        {
            var response = await _host.Web.Send(new WebRequest("POST", Server) { Body = body, Headers = { ["Content-Type"] = "application/json" } });
            if (response.Error == null)
                break;
            if (response.Status is 400 or 403 or 404 or 409)
            {
                _host.Log.Write(LogKind.Warning, $"[PlayMoney] The server refuses {order.Product}, the money goes back: {response.Error}");
                _books.Orders.Remove(order);
                _file.Write(_books);
                PlayMoney.Purse?.GiveBack(Products.GetValueOrDefault(order.Product)?.Price ?? 0);
                Finish(order.Product, "FAILED");
                return;
            }
            await _host.Delay(pause * 1000);
        }
        _books.Orders.Remove(order);
        var days = Products.GetValueOrDefault(order.Product)?.Days ?? 0;
        order = order with { Stage = Stage.Credited, Expires = days > 0 ? AppDateTime.UtcNow.AddDays(days) : null };
        _books.Orders.Add(order);
        _books.HasPaid = true;
        _file.Write(_books);
        EndSubscriptions(o => order.Replaces.Contains(o.Product));
        if (_open)
            Announce(order);
    }

    private void Announce(Order order)
    {
        if (_announced.Add(order.Id))
            Tell("onPurchaseFinished", order.Describe());
        if (order.Expires != null && _toldExpirations.Add(order.Id))
            Tell("onSubscriptionExpirationUpdated", order.Describe());
    }

    private void EndSubscriptions(Predicate<Order> ends)
    {
        var ended = _books.Orders.FindAll(o => o.Expires != null && ends(o));
        if (ended.Count == 0)
            return;
        _books.Orders.RemoveAll(ended.Contains);
        _file.Write(_books);
        foreach (var order in ended)
            Tell("onSubscriptionExpirationUpdated", (order with { Expires = AppDateTime.UtcNow }).Describe());
    }

    private void Finish(string productId, string result) => Tell("onPurchaseFinished", $"{productId};;;false;0;;{result}");

    private static string Describe(string id, PlayMoneyProduct product) => string.Create(
        CultureInfo.InvariantCulture, $"{product.Name};{id};{product.PriceText};USD;{product.Price * MicroUnits:0};{(product.Days > 0 ? "subs" : "inapp")}");

    private void Tell(string method, string message) => _host.Phone.Send(Listener, method, message);

    /// <summary>How far an order has come; what nobody has settled yet is settled at the next start.</summary>
    private enum Stage
    {
        Pending,
        Paid,
        Credited,
    }

    private sealed record Order(string Id, string Product, string Player, Stage Stage)
    {
        /// <summary>When a subscription ends; null for what is bought for good.</summary>
        public DateTime? Expires { get; init; }

        /// <summary>The subscriptions whose place it takes.</summary>
        public string[] Replaces { get; init; } = [];

        public string Describe()
        {
            var end = Expires is { } time ? new DateTimeOffset(time).ToUnixTimeMilliseconds() : 0;
            return string.Create(CultureInfo.InvariantCulture, $"{Product};{Id};;{Expires != null};{end};;SUCCESS");
        }
    }

    private sealed class Books
    {
        public List<Order> Orders { get; init; } = [];

        public bool HasPaid { get; set; }
    }
}
