using Google.Protobuf;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;

namespace Taloran.Backend.Accounts;

public sealed partial class Account
{
    private const int DaySeconds = 24 * 60 * 60;
    private const int ArenaPackSeconds = 3 * DaySeconds;

    // Removes offers this many seconds early. Clients request new offers as soon as one expires, and must not get the old one again.
    private const int ExpiryMargin = 60;

    /// <summary>Buys an item that the store always sells.</summary>
    public void Purchase(string orderId)
    {
        var order = _economy.Config.StoreConfig.GetOrder(orderId) ?? throw ApiException.NotFound("not on sale");
        this.Pay(order.GetPrice(Arena));
        this.Grant(order.Items);
    }

    /// <summary>
    /// Returns the current bundles of offers. First removes bundles that have expired or are no longer sold, and adds the missing
    /// daily ones.
    /// </summary>
    public IReadOnlyList<OfferBundle> GetBundles()
    {
        var bundles = ReadBundles();
        bundles.RemoveAll(bundle => bundle.Expiration <= _now + ExpiryMargin || !(IsArenaPack(bundle) || bundle.Offers.All(_economy.IsStillSold)));
        var tomorrow = (_now + ExpiryMargin) / DaySeconds * DaySeconds + DaySeconds;
        foreach (var bundle in bundles)
            bundle.Expiration = Waits.Limit(bundle.Expiration, _now, IsArenaPack(bundle) ? ArenaPackSeconds : tomorrow - _now);
        if (!bundles.Exists(static bundle => bundle.Label == "daily.cards"))
            bundles.Add(new OfferBundle
            {
                Label = "daily.cards",
                Expiration = tomorrow,
                Offers = { _economy.RollCardOffers(_random, Arena, UnsupportedCards, _cards.IsComplete) },
            });
        if (!bundles.Exists(static bundle => bundle.Label == "daily.deal"))
            bundles.Add(new OfferBundle { Label = "daily.deal", Expiration = tomorrow, Offers = { _economy.RollDeal(_random) } });
        SaveBundles(bundles);
        return bundles;
    }

    /// <summary>Buys an offer with coins or gems. The price rises with each purchase.</summary>
    public void PurchaseOffer(string offerId)
    {
        var bundles = ReadBundles();
        var offer = FindOffer(bundles, offer => offer.Id == offerId && offer.Payment.Selector == "direct") ?? throw ApiException.NotFound("not on offer");
        if (offer.IsSoldOut)
            throw ApiException.Conflict("sold out");
        this.Pay(offer.Price);
        this.Grant(offer.TakeFromStock());
        SaveBundles(bundles);
    }

    /// <summary>Delivers an in-app purchase.</summary>
    public void DeliverProduct(string productId)
    {
        if (_economy.Config.StoreConfig.GetIap(productId) is { } product)
        {
            this.Grant(product.Items);
            return;
        }
        var bundles = ReadBundles();
        var offer = FindOffer(bundles, offer => offer.Payment.Iap?.ProductId == productId) ?? _economy.FindArenaPack(productId, Arena)
            ?? throw ApiException.NotFound("not on sale");
        this.Grant(offer.TakeFromStock());
        SaveBundles(bundles);
    }

    private static bool IsArenaPack(OfferBundle bundle) => bundle.Label.StartsWith("arena.", StringComparison.Ordinal);

    private static Offer? FindOffer(List<OfferBundle> bundles, Func<Offer, bool> predicate) =>
        bundles.SelectMany(static bundle => bundle.Offers).FirstOrDefault(predicate);

    private List<OfferBundle> ReadBundles() => [.. _record.Bundles.Select(OfferBundle.Parser.ParseFrom)];

    private void SaveBundles(List<OfferBundle> bundles)
    {
        _record.Bundles.Clear();
        _record.Bundles.Add(bundles.Select(static bundle => bundle.ToByteString()));
    }

    private void OfferArenaPack()
    {
        var bundles = ReadBundles();
        bundles.RemoveAll(IsArenaPack);
        bundles.Add(new OfferBundle { Label = "arena." + Arena, Expiration = _now + ArenaPackSeconds, Offers = { _economy.CreateArenaPack(Arena) } });
        SaveBundles(bundles);
    }
}
