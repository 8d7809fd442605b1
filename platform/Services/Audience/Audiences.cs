/*
 * Asks a web service which segments the player belongs to, based on attributes that the game
 * supplies. Create checks for the live operations credentials and chooses the address. Fetch then
 * posts a Request through _service, whose header carries the game's token, and converts the
 * outcome into a list of audiences or an error.
 */
using System.Collections.Specialized;
using System.Text;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform;

internal sealed class Audiences(OrvalisPlatform platform, LiveOpsOptions game, string host) : IAudiences
{
    // Converts the attributes separately so that the names inside them, which belong to the game, are not changed to camel case.
    private static readonly Endpoint<Request, Response> Evaluate = Endpoint.Post<Request, Response>(
        "/api/v1/segments/evaluate",
        static request => new { game_id = request.GameId, player_id = request.PlayerId, attributes = JObject.FromObject(request.Attributes) });

    private readonly ServiceClient _service = new(platform.NetworkClient, host) { Headers = new NameValueCollection { ["Authorization"] = $"keypair {game.ApiToken}" } };
    /// <summary>
    /// Read once at construction, and Fetch sends this ID with each request.
    /// </summary>
    private readonly string _playerId = platform.Identification.Player.AccountId;

    public static Audiences? Create(OrvalisPlatform platform, AudienceOptions options)
    {
        // Live operations must be configured before this call. Otherwise the caller gets null and
        // must cope without audiences.
        if (platform.LiveOps is not { } game)
        {
            platform.Logger.LogError("[Platform] Audience module not initialized due to missing LiveOps config. Please provide it via the OrvalisPlatformBuilder.WithLiveOps() method");
            return null;
        }
        // Every environment except Production uses the staging address, unless the options give an
        // address. Trailing slashes are cut from that one because the endpoint's path begins with
        // its own.
        var host = platform.Environment == PlatformEnvironment.Production ? AudienceOptions.KProductionUrl : AudienceOptions.KStagingUrl;
        return new Audiences(platform, game, options.ApiUrl?.TrimEnd('/') ?? host);
    }

    public async Task<Result<IReadOnlyList<Audience>>> Fetch(IReadOnlyDictionary<string, object?> attributes)
    {
        var response = await _service.Call(Evaluate, new Request(game.GameId, _playerId, attributes));
        // A response without segments becomes an empty list. Service errors are mapped by code:
        // 404 gives the fixed "no entity" text, while 503 falls through to "unknown error" and
        // includes the raw body. Other kinds of error pass through unchanged.
        return response.Select(static found => found.Segments ?? []).SelectError(static error => error is ServiceException serviceError
            ? AudienceException.From(serviceError.Code, $"raw data: {Encoding.UTF8.GetString(serviceError.Body)}; error message: {serviceError.Message}", serviceError.InnerException)
            : error);
    }

    /// <summary>
    /// Its property names are not what the service sees: Evaluate copies the values into an object
    /// with the names that are sent.
    /// </summary>
    private sealed record Request(int GameId, string PlayerId, IReadOnlyDictionary<string, object?> Attributes);

    private sealed record Response(IReadOnlyList<Audience>? Segments);
}
