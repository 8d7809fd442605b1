using System.Collections.Specialized;
using System.Text;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform;

internal sealed class Audiences(OrvalisPlatform platform, LiveOpsOptions game, string host) : IAudiences
{
    // What the game knows is its own: names stay as they are, as does what is null.
    private static readonly Endpoint<Ask, Answer> Evaluate = Endpoint.Post<Ask, Answer>(
        "/api/v1/segments/evaluate",
        static ask => new { game_id = ask.GameId, player_id = ask.PlayerId, attributes = JObject.FromObject(ask.Attributes) });

    private readonly ServiceClient _service = new(platform.NetworkClient, host) { Headers = new NameValueCollection { ["Authorization"] = $"keypair {game.ApiToken}" } };
    private readonly string _playerId = platform.Identification.Player.AccountId;

    public static Audiences? Create(OrvalisPlatform platform, AudienceOptions options)
    {
        if (platform.LiveOps is not { } game)
        {
            platform.Logger.LogError("[Platform] Audience module not initialized due to missing LiveOps config. Please provide it via the OrvalisPlatformBuilder.WithLiveOps() method");
            return null;
        }
        var host = platform.Environment == PlatformEnvironment.Production ? AudienceOptions.KProductionUrl : AudienceOptions.KStagingUrl;
        return new Audiences(platform, game, options.ApiUrl?.TrimEnd('/') ?? host);
    }

    public async Task<Result<IReadOnlyList<Audience>>> Fetch(IReadOnlyDictionary<string, object?> attributes)
    {
        var answer = await _service.Ask(Evaluate, new Ask(game.GameId, _playerId, attributes));
        return answer.Select(static found => found.Segments ?? []).SelectError(static error => error is ServiceException refusal
            ? AudienceException.From(refusal.Code, $"raw data: {Encoding.UTF8.GetString(refusal.Body)}; error message: {refusal.Message}", refusal.InnerException)
            : error);
    }

    private sealed record Ask(int GameId, string PlayerId, IReadOnlyDictionary<string, object?> Attributes);

    private sealed record Answer(IReadOnlyList<Audience>? Segments);
}
