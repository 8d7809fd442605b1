namespace Orvalis.Platform;

/// <summary>Reads leaderboards and caches the results, even across restarts.</summary>
public interface ILeaderboardsService
{
    Task<ILeaderboard> Fetch(string leaderboardId);

    /// <typeparam name="T">The type of the game's own metadata for each entry.</typeparam>
    Task<ILeaderboard<T>> Fetch<T>(string leaderboardId);
}
