using Engine.Scenes;
using Logging;
using Qel;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Shared.Protos;

namespace Taloran.Client.Views.Home;

/// <summary>Removes offers that have expired and requests the next ones.</summary>
public sealed class OfferWatcher : Component
{
    private const string LogTag = "OfferWatcher";

    // The minimum time between two requests, in seconds. If the servers' clock is behind, they may return the expired offers again,
    // and the game would immediately send the next request.
    private const double PauseBetweenRequests = 10;

    private StoreCache? _storeCache;
    private StoreClient _storeClient = null!;
    private bool _areOffersOutdated;
    private double _nextRequestTime;

    public void Setup(StoreCache storeCache, StoreClient storeClient) => (_storeCache, _storeClient) = (storeCache, storeClient);

    protected override void OnLateFrame()
    {
        if (_storeCache == null)
            return;
        if (HasEnded(_storeCache.CardOfferBundle))
            _storeCache.RemoveCardBundles();
        if (HasEnded(_storeCache.DailyOfferBundle))
            _storeCache.RemoveDailyOfferBundle();
        if (HasEnded(_storeCache.ArenaOfferBundle))
            _storeCache.RemoveArenaOfferBundle();
        if (!_areOffersOutdated || Host.Time < _nextRequestTime)
            return;
        Logger.LogInfo(LogTag, "Requesting for new offers");
        (_areOffersOutdated, _nextRequestTime) = (false, Host.Time + PauseBetweenRequests);
        _storeClient.GetOffers();
    }

    private bool HasEnded(OfferBundle? bundle)
    {
        var ended = bundle != null && TimeUtils.ConvertLongToDateTime(bundle.Expiration) < AppDateTime.UtcNow;
        _areOffersOutdated |= ended;
        return ended;
    }
}
