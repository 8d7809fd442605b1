using Orvalis.Platform.Networking;
using Orvalis.Platform.Persistence;

namespace Orvalis.Platform.Leaderboards;

internal sealed class LeaderboardsService(OrvalisPlatform platform) : ILeaderboardsService
{
    private readonly ServiceClient _service = new(platform.NetworkClient, PlatformServiceHosts.LeaderboardsHost) { Ready = platform.Account.SignedIn };
    private readonly LeaderboardCache _cache = new(
        new FilePersistency(Path.Combine(platform.StoragePath, "platform_leaderboard_cache.json")),
        platform.Telemetry.Metrics,
        platform.Host.Settings.Clock);

    public Task<ILeaderboard> Fetch(string leaderboardId) => Task.FromResult<ILeaderboard>(new Leaderboard(leaderboardId, _service, _cache));

    public Task<ILeaderboard<T>> Fetch<T>(string leaderboardId) => Task.FromResult<ILeaderboard<T>>(new Leaderboard<T>(leaderboardId, _service, _cache));
}
