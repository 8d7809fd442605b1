using Newtonsoft.Json;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform;

/// <summary>Options for audiences, which also need <see cref="LiveOpsOptions"/>.</summary>
/// <param name="ApiUrl">The address of the service. By default, it depends on the environment.</param>
public sealed record AudienceOptions(string? ApiUrl = null)
{
    public const string KProductionUrl = "https://" + PlatformServiceHosts.AudienceHost;
    public const string KStagingUrl = "https://" + PlatformServiceHosts.StagingAudienceHost;
}

/// <summary>The game's credentials for live operations.</summary>
public sealed record LiveOpsOptions(int GameId, string ApiToken)
{
    public override string ToString() => $"LiveOpsOptions of game {GameId}";
}

/// <summary>A group of players that the player belongs to.</summary>
public sealed record Audience([property: JsonProperty("id")] long Id, [property: JsonProperty("is_default")] bool IsDefault);

/// <summary>The player's audiences could not be fetched.</summary>
public sealed class AudienceException(string message, int statusCode, Exception? inner = null) : Exception(message + inner?.Message, inner)
{
    public int StatusCode { get; } = statusCode;

    public static AudienceException From(int statusCode, string message, Exception? inner = null) => statusCode switch
    {
        400 => BadRequest(inner),
        401 => Unauthorized(inner),
        404 => NotFound(inner),
        500 => InternalServerError(inner),
        _ => Unknown(message, statusCode, inner),
    };

    public static AudienceException BadRequest(Exception? inner = null) => new("bad request: ", 400, inner);

    public static AudienceException Unauthorized(Exception? inner = null) => new("unauthorized access: ", 401, inner);

    public static AudienceException NotFound(Exception? inner = null) => new("success on communication, but no entity was found: ", 404, inner);

    public static AudienceException InternalServerError(Exception? inner = null) => new("internal server error: ", 500, inner);

    public static AudienceException Unknown(string message, int status, Exception? inner = null) => new($"unknown error: {message}", status, inner);
}
