using Newtonsoft.Json.Linq;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Rules;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Config;

/// <summary>The permanent store items, which players buy with gems or money.</summary>
public sealed class StoreConfig
{
    private OrderData[] _ordersAvailable = [];
    private IapData[] _iapsAvailable = [];

    public IEnumerable<OrderData> ChestsOnSale => _ordersAvailable.Where(static order => order.Items is [{ OrderItemType: OrderItemType.Chest }]);

    public IEnumerable<OrderData> SoftCurrencyOnSale =>
        _ordersAvailable.Where(static order => order.Items is [{ OrderItemType: OrderItemType.Currency, ItemId: Currencies.Soft }]);

    public IEnumerable<IapData> HardCurrencyOnSale =>
        _iapsAvailable.Where(static product => product.Items is [{ OrderItemType: OrderItemType.Currency, ItemId: Currencies.Hard }]);

    /// <summary>The price in coins for the first copy of a common, a rare and an epic card in the daily offers.</summary>
    public IReadOnlyList<int> CardPrices { get; private set; } = [];

    public void UpdateConfig(JObject store)
    {
        OrderData[] orders = [.. store.Get<JObject>("direct")!.Properties().Select(static order => ReadOrder(order.Name, (JObject)order.Value))];
        var prices = store.Get<JObject>("offers")!.Get<JObject>("cards")!.Get<int[]>("prices")!;
        _iapsAvailable = [.. store.Get<JObject>("iap")!.Properties().Select(static product =>
            new IapData(product.Name, ReadItems(product.Value.ToObject<JObject[]>()!)))];
        (_ordersAvailable, CardPrices) = (orders, prices);
    }

    /// <summary>Returns the store item with the given id that is sold for gems, or null.</summary>
    public OrderData? GetOrder(string orderId) => _ordersAvailable.FirstOrDefault(order => order.OrderId == orderId);

    /// <summary>Returns the in-app purchase with the given product id, or null.</summary>
    public IapData? GetIap(string productId) => _iapsAvailable.FirstOrDefault(product => product.ProductId == productId);

    private static OrderData ReadOrder(string id, JObject order) => new(
        id,
        [.. order.Get<JObject[]>("prices")!.Select(static price => new OrderPrice(price.Get<int>("soft"), price.Get<int>("hard")))],
        ReadItems(order.Get<JObject[]>("items")!));

    private static OrderItem[] ReadItems(JObject[] items) => [.. items.Select(static item => item.ContainsKey("chest")
        ? new OrderItem(OrderItemType.Chest, ReadType(item, "chest"), item.Get<int>("quantity"))
        : new OrderItem(OrderItemType.Currency, ReadType(item, "currency"), item.Get<int>("quantity")))];

    private static string ReadType(JObject item, string kind) => item.Get<JObject>(kind)!.Get<string>("type")!;
}
