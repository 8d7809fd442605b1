/*
 * Checks user reports and audiences against canned responses: what the requests contain, and how a
 * status or body turns into a value or an error message. Each test builds a platform in its own
 * _world, registers responses by path and gets the result of a call through Await.
 */
using Newtonsoft.Json;

namespace Orvalis.Platform.Tests;

public sealed class ServiceTests : IDisposable
{
    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Abuse_report_returns_its_id_or_a_specific_error()
    {
        var reports = _world.Build(static builder => builder.WithUserReport()).UserReport!;
        string? kept = null;
        _world.Respond("/user-report/clan", body =>
        {
            // The assertion on this text shows that the reason is sent by name and that the
            // account ID has 36 characters, the length of a GUID with hyphens.
            kept = $"{body["reason"]![0]} {body["reported_clan_id"]} {body["email"]} {body["account_id"]!.ToString().Length}";
            return new { report_id = "r7" };
        });
        _world.Respond("/user-report/player", static _ => TestWorld.ErrorResponse(401));

        Assert.Equal("r7", _world.Await(() => reports.SendClanReport([ReportReason.HateSpeech], "help", "c1", "Oaks", "", "", "a@b.c")).Value.ReportId);
        Assert.Equal("HateSpeech c1 a@b.c 36", kept);
        // A successful status is not enough: 201 with an empty body is reported as an error that
        // names the status.
        _world.RespondRaw("/user-report/chat-message", static _ => new Engine.Services.WebResponse(201, [], null));
        Assert.Equal("unexpected error: 201", _world.Await(() => reports.SendChatMessageReport([], "", "", "", "", 0, "")).Exception!.Message);
        Assert.Equal("unauthorized", _world.Await(() => reports.SendPlayerReport([], "", "", "", "")).Exception!.Message);
    }

    [Fact]
    public void Audience_service_is_unavailable_without_live_operations_credentials() =>
        Assert.Null(_world.Build(static builder => builder.WithAudience(new AudienceOptions())).Audiences);

    [Fact]
    public void Audience_request_contains_credentials_and_player_attributes()
    {
        var audiences = _world.Build(static builder => builder
            .WithAudience(new AudienceOptions("http://gate.example/audiences/"))
            .WithLiveOps(new LiveOpsOptions(7, "key"))).Audiences!;
        // Answers with a segment only if the attributes arrive intact, including the null
        // LastCard. Level 4 passes the condition; level 1 gets the 502 response.
        _world.Respond("/audiences/api/v1/segments/evaluate", static body =>
            (int)body["attributes"]!["Level"]! > 3
            && body["attributes"]!["Deck"]!.ToString(Formatting.None) == """{"FirstCard":"axe","LastCard":null}"""
                ? new { segments = new[] { new { id = 12, is_default = true } } }
                : TestWorld.ErrorResponse(502, "oops"));

        Assert.Equal([new Audience(12, true)], _world.Await(() => Fetch(4)).Value);
        // Requests[^1] is the latest request, so this has to come before the second Fetch. The
        // configured http scheme is kept, and the key comes from LiveOpsOptions.
        Assert.Equal(("http", "keypair key"), (_world.Requests[^1].Address.Scheme, _world.Requests[^1].Headers["Authorization"]));
        Assert.StartsWith("unknown error: raw data: oops; error message: ProtocolError", _world.Await(() => Fetch(1)).Exception!.Message);

        Task<Result<IReadOnlyList<Audience>>> Fetch(int level) => audiences.Fetch(new Dictionary<string, object?>
        {
            ["Level"] = level,
            ["Deck"] = new { FirstCard = "axe", LastCard = (string?)null },
        });
    }
}
