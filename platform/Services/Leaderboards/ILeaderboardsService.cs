namespace Orvalis.Platform;

/// <summary>Reads leaderboards, and caches what was read, also over a restart.</summary>
public interface ILeaderboardsService
{
    Task<ILeaderboard> Fetch(string leaderboardId);

    /// <typeparam name="T">What the game keeps with each entity.</typeparam>
    Task<ILeaderboard<T>> Fetch<T>(string leaderboardId);
}
