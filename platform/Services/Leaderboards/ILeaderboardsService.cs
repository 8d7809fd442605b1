namespace Orvalis.Platform;

/// <summary>Reads rankings. Whatever was read once can be had again at once, also after a restart.</summary>
public interface ILeaderboardsService
{
    Task<ILeaderboard> Fetch(string leaderboardId);

    /// <typeparam name="T">What the game keeps with each entity.</typeparam>
    Task<ILeaderboard<T>> Fetch<T>(string leaderboardId);
}
