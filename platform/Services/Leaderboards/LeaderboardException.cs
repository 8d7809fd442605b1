namespace Orvalis.Platform.Leaderboards;

/// <summary>A leaderboard could not be read.</summary>
public sealed class LeaderboardException(string message, int statusCode, Exception? inner = null) : Exception(message, inner)
{
    public int StatusCode { get; } = statusCode;

    public static LeaderboardException NotFound(Exception? inner = null) => new("success on communication, but no entity was found", 404, inner);

    public static LeaderboardException From(int statusCode, string message, Exception? inner) => statusCode switch
    {
        400 => new LeaderboardException("bad request", statusCode),
        401 => new LeaderboardException("unauthorized access", statusCode, inner),
        404 => NotFound(inner),
        500 => new LeaderboardException("internal server error", statusCode, inner),
        _ => new LeaderboardException($"unknown error\n{message}", statusCode, inner),
    };
}
