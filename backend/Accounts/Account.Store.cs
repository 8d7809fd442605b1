using Google.Protobuf;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    private const int DaySeconds = 24 * 60 * 60;
    private const int ArenaPackSeconds = 3 * DaySeconds;

    // Clients ask anew as soon as an offer ends, and must not find the old one again.
    private const int LastMinute = 60;

    /// <summary>Buys what the store always sells.</summary>
    public void Purchase(string orderId)
    {
        var order = _economy.Config.StoreConfig.GetOrder(orderId) ?? throw Refusal.NotFound("not on sale");
        var price = order.GetPrice(Arena);
        Pay(price.SoftPrice, price.HardPrice);
        Grant(order.Items);
    }

    /// <summary>Everything that is on offer now; what has ended is replaced.</summary>
    public IReadOnlyList<OfferBundle> GetBundles()
    {
        var bundles = ReadBundles();
        bundles.RemoveAll(bundle => bundle.Expiration <= _now + LastMinute);
        var tomorrow = (_now + LastMinute) / DaySeconds * DaySeconds + DaySeconds;
        if (!bundles.Exists(static bundle => bundle.Label == "daily.cards"))
            bundles.Add(new OfferBundle { Label = "daily.cards", Expiration = tomorrow, Offers = { _economy.RollCardOffers(_random, Arena) } });
        if (!bundles.Exists(static bundle => bundle.Label == "daily.deal"))
            bundles.Add(new OfferBundle { Label = "daily.deal", Expiration = tomorrow, Offers = { _economy.RollDeal(_random) } });
        KeepBundles(bundles);
        return bundles;
    }

    /// <summary>Buys an offer for the game's own currencies; each further one costs more.</summary>
    public void PurchaseOffer(string offerId)
    {
        var bundles = ReadBundles();
        var offer = FindOffer(bundles, offer => offer.Id == offerId && offer.Payment.Selector == "direct") ?? throw Refusal.NotFound("not on offer");
        if (offer.IsSoldOut)
            throw Refusal.Conflict("sold out");
        Pay(offer.CostsSoft ? offer.NextPrice : 0, offer.CostsSoft ? 0 : offer.NextPrice);
        Take(offer);
        KeepBundles(bundles);
    }

    /// <summary>Hands out what was paid for with money.</summary>
    public void Credit(string productId)
    {
        if (_economy.Config.StoreConfig.GetIap(productId) is { } product)
        {
            Grant(product.Items);
            return;
        }
        var bundles = ReadBundles();
        Take(FindOffer(bundles, offer => offer.Payment.Iap?.ProductId == productId) ?? _economy.FindPack(productId, Arena) ?? throw Refusal.NotFound("not on sale"));
        KeepBundles(bundles);
    }

    private static Offer? FindOffer(List<OfferBundle> bundles, Func<Offer, bool> wanted) => bundles.SelectMany(static bundle => bundle.Offers).FirstOrDefault(wanted);

    private List<OfferBundle> ReadBundles() => [.. _record.Bundles.Select(OfferBundle.Parser.ParseFrom)];

    private void KeepBundles(List<OfferBundle> bundles)
    {
        _record.Bundles.Clear();
        _record.Bundles.Add(bundles.Select(static bundle => bundle.ToByteString()));
    }

    private void OfferArenaPack()
    {
        var bundles = ReadBundles();
        bundles.RemoveAll(static bundle => bundle.Label.StartsWith("arena.", StringComparison.Ordinal));
        bundles.Add(new OfferBundle { Label = "arena." + Arena, Expiration = _now + ArenaPackSeconds, Offers = { _economy.CreateArenaPack(Arena) } });
        KeepBundles(bundles);
    }

    private void Take(Offer offer)
    {
        Grant(offer.Items.Select(static item => item.Selector switch
        {
            "card" => new OrderItem(OrderItemType.Card, item.Card.Id, item.Quantity),
            "chest" => new OrderItem(OrderItemType.Chest, item.Chest.Type, item.Quantity),
            _ => new OrderItem(OrderItemType.Currency, item.Currency.Type, item.Quantity),
        }));
        offer.Bought++;
        offer.Stock--;
    }
}
