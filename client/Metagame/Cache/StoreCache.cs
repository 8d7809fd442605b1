using System.Globalization;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Protos;

namespace Taloran.Client.Metagame.Cache;

/// <summary>The store's current offers.</summary>
public sealed class StoreCache(CardCollectionConfig cards) : MetagameCache
{
    private const string LastExpirationTime = "kStoreLastExpirationTime";
    private const string CardOfferLabel = "daily.cards";
    private const string DailyOfferLabel = "daily.deal";
    private const string ArenaOfferLabel = "arena.";

    private readonly List<OfferBundle> _bundles = [];

    public OfferBundle? CardOfferBundle => Find(CardOfferLabel);

    public OfferBundle? DailyOfferBundle => Find(DailyOfferLabel);

    /// <summary>The offer for players who have reached a new arena.</summary>
    public OfferBundle? ArenaOfferBundle => Find(ArenaOfferLabel);

    public void UpdateCache(IEnumerable<OfferBundle> bundles)
    {
        _bundles.Clear();
        _bundles.AddRange(bundles);
        foreach (var bundle in _bundles)
        {
            foreach (var offer in bundle.Offers.ToList())
            {
                // Newer servers may sell items that this game cannot show. The store must open without them.
                var unknown = offer.Items.Where(item => !OrderItem.IsKnown(item) || (item.Card != null && !cards.Contains(item.Card.Id))).ToList();
                if (unknown.Count > 0 && unknown.Count == offer.Items.Count)
                    bundle.Offers.Remove(offer);
                foreach (var item in unknown)
                    offer.Items.Remove(item);
            }
        }
        UnlockCacheUpdated(triggerNotify: true);
    }

    /// <summary>
    /// Returns the current version of an offer, which may have been loaded again since it was shown. Offers that have ended are
    /// returned as sold out.
    /// </summary>
    public Offer GetLatest(Offer offer) =>
        _bundles.SelectMany(static bundle => bundle.Offers).FirstOrDefault(latest => latest.Id == offer.Id)
        ?? new Offer(offer) { Stock = 0 };

    public void RemoveCardBundles() => Remove(CardOfferBundle);

    public void RemoveDailyOfferBundle() => Remove(DailyOfferBundle);

    public void RemoveArenaOfferBundle() => Remove(ArenaOfferBundle);

    /// <summary>
    /// Returns the end of the daily deal that the player saw on the last visit to the store. 0 if there was no deal, -1 before the
    /// first visit.
    /// </summary>
    public static long GetLastTimeStoreExpirationTime() =>
        long.TryParse(EnvPlayerPrefs.GetString(LastExpirationTime), NumberStyles.Integer, CultureInfo.InvariantCulture, out var time) ? time : -1;

    public void SetLastTimeStoreExpirationTime(long time)
    {
        EnvPlayerPrefs.SetString(LastExpirationTime, time.ToString(CultureInfo.InvariantCulture));
        EnvPlayerPrefs.Save();
        NotifyObservers();
    }

    private OfferBundle? Find(string label)
    {
        // Avoids a closure because the home page calls this in every frame.
        foreach (var bundle in _bundles)
        {
            if (bundle.Label.StartsWith(label, StringComparison.Ordinal))
                return bundle;
        }
        return null;
    }

    private void Remove(OfferBundle? bundle)
    {
        if (bundle != null)
            _bundles.Remove(bundle);
        NotifyObservers();
    }
}
