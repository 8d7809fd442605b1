using Engine;
using Logging;
using Taloran.Client.Metagame.Cache;
using Taloran.Shared.Rules;

namespace Taloran.Client.Metagame.Client;

/// <summary>Loads data that the first screens do not need, and lets other screens wait for it.</summary>
public sealed class AsyncRequester(ClientFactory clientFactory, PlayerCache playerCache)
{
    private const string LogTag = "AsyncRequester";

    private readonly EngineHost _host = EngineHost.Current!;
    private HashSet<AsyncRequest> _completed = [];

    public enum AsyncRequest
    {
        GlobalRanking = 0,
        LocalRanking = 1,
        MatchHistory = 2,
        Offers = 3,
    }

    /// <summary>Starts loading all of the data, even if it was loaded before.</summary>
    public void Start()
    {
        var completed = _completed = [];
        var ranking = clientFactory.RankingClient;
        Fetch(AsyncRequest.GlobalRanking, (success, failure) => ranking.GetTopScores(Leaderboards.Global, success, failure));
        Fetch(AsyncRequest.LocalRanking, (success, failure) => ranking.GetTopScores(playerCache.Locale, success, failure));
        Fetch(AsyncRequest.MatchHistory, clientFactory.PlayerClient.GetMatchHistory);
        Fetch(AsyncRequest.Offers, clientFactory.StoreClient.GetOffers);

        void Fetch(AsyncRequest kind, Action<Action, Action<string>> request) => request(() => completed.Add(kind), code =>
        {
            // Counts as finished so that screens continue with the previous data.
            Logger.LogError(LogTag, $"Failed to get {kind} data: {code}.");
            completed.Add(kind);
        });
    }

    /// <summary>Whether a request has finished, successfully or not.</summary>
    public bool HasFinished(AsyncRequest kind) => _completed.Contains(kind);

    public Task WaitFor(AsyncRequest kind, CancellationToken token) => _host.Until(() => HasFinished(kind), token);
}
