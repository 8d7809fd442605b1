/*
 * Turns an unsuccessful service response into an exception that holds a typed ClanError. From
 * decides by status code and kind of response where these are enough, and otherwise lets FindType
 * search the service's message for known phrases. ClansCenter throws the result when a request
 * fails and catches it again where it calls the game's failure callback.
 */
namespace Orvalis.Platform.Clans;

/// <summary>Carries a <see cref="ClanError"/> to the method that passes errors to the game.</summary>
internal sealed class ClanException(ClanErrorType type, string reason) : Exception(reason)
{
    private const string NoReason = "Unknown reason";

    /// <summary>Maps the service's messages to error types. The first match counts.</summary>
    private static readonly (string Words, ClanErrorType Type)[] Reasons =
    [
        ("a search term was not provided to find a clan", ClanErrorType.InvalidInputData),
        ("doesn't own clan", ClanErrorType.Forbidden),
        ("game was not found", ClanErrorType.AppNotFound),
        ("player was not found", ClanErrorType.UserNotFound),
        ("clan was not found", ClanErrorType.ClanNotFound),
        ("membership was not found", ClanErrorType.MembershipNotFound),
        ("reached max clans", ClanErrorType.MaxClansReached),
        ("reached max members", ClanErrorType.MaxMembersReached),
        (MissingIndex, ClanErrorType.AppNotFound),
        ("cannot delete membership for player", ClanErrorType.Forbidden),
        ("cannot promote member that is already level", ClanErrorType.MaxLevelReached),
        ("cannot demote member that is already level", ClanErrorType.MinLevelReached),
        ("cannot deny membership that was already approved or denied", ClanErrorType.AlreadyProcessed),
        ("cannot approve membership that was already approved or denied", ClanErrorType.AlreadyProcessed),
        ("cannot deny membership for player", ClanErrorType.Forbidden),
        ("cannot approve membership for player", ClanErrorType.Forbidden),
    ];

    // With status 500, this message means that the game is unknown. With any other status, it is ignored.
    private const string MissingIndex = "text index required";

    /// <summary>
    /// Holds the same text as the exception's Message, together with the type that Message lacks.
    /// </summary>
    public ClanError Error { get; } = new(type, reason);

    /// <summary>
    /// The order of the cases matters. A response without a network error comes first, so a body
    /// with Success set to false becomes a ServerError with a fixed text. A 404 means AppNotFound
    /// only for recommendations; other requests with that status are classified by their message.
    /// </summary>
    public static ClanException From<T>(PlatformNetworkResponse<T> response) where T : ClanResponse
    {
        var reason = response.Data?.Reason ?? NoReason;
        return response switch
        {
            { Error: null } => new ClanException(ClanErrorType.ServerError, "An unknown error happened when making a request"),
            { StatusCode: 401 } => new ClanException(ClanErrorType.Forbidden, "Unauthorized request to Clans service"),
            { DeserializationException: not null } => new ClanException(ClanErrorType.ServerError, "Deserialization exception for request to Clans service"),
            { StatusCode: 400 } => new ClanException(ClanErrorType.InvalidInputData, reason),
            { StatusCode: 404, Data: ClanRecommendations } => new ClanException(ClanErrorType.AppNotFound, reason),
            _ => new ClanException(FindType(reason, response.StatusCode), reason),
        };
    }

    /// <summary>
    /// Ignores case, so "Player was not found" gives UserNotFound. A message without a known
    /// phrase, such as NoReason, gives ServerError.
    /// </summary>
    private static ClanErrorType FindType(string reason, int status)
    {
        foreach (var (words, type) in Reasons)
        {
            // A skipped MissingIndex entry does not end the search, so later phrases can still
            // match.
            if (reason.Contains(words, StringComparison.OrdinalIgnoreCase) && (words != MissingIndex || status == 500))
                return type;
        }
        return ClanErrorType.ServerError;
    }
}
