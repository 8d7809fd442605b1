using System.Collections.Specialized;
using System.Text;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform;

internal sealed class Audiences(OrvalisPlatform platform, LiveOpsOptions game, string host) : IAudiences
{
    private static readonly Endpoint<object, Answer> Evaluate = Endpoint.Post<object, Answer>("/api/v1/segments/evaluate");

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
        var answer = await _service.Ask(Evaluate, new { game_id = game.GameId, player_id = _playerId, attributes });
        return answer.Select(static found => found.Segments ?? []).SelectError(static error => error is ServiceException refusal
            ? AudienceException.From(refusal.Code, $"raw data: {Encoding.UTF8.GetString(refusal.Body)}; error message: {refusal.Message}", refusal.InnerException)
            : error);
    }

    private sealed record Answer(IReadOnlyList<Audience>? Segments);
}
