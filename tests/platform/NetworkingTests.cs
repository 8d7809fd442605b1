using System.Text;
using Engine.Services;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Networking;

namespace Orvalis.Platform.Tests;

public sealed class NetworkingTests : IDisposable
{
    private const string Clans = "https://clans.orvalis.example/clans";

    private readonly TestWorld _world = new();
    private readonly IPlatformNetworking _networking;

    public NetworkingTests()
    {
        var options = new PlatformAccountManagerOptions(DisableAutomaticAuthentication: true);
        _networking = _world.Build(builder => builder.WithAccountManagerOptions(options)).NetworkClient;
    }

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Request_is_retried_with_increasing_pauses_after_server_errors()
    {
        var times = new List<double>();
        _world.RespondRaw("/clans", _ =>
        {
            times.Add(Math.Round(_world.Host.Time, 1));
            return TestWorld.ErrorResponse(500, """{ "name": "Oaks" }""");
        });
        var responses = SendRequest(HTTPMethod.Post, new PlatformNetworkingOptions { MaxRetryIntervalInSeconds = 9 });
        for (var i = 0; i < 300; i++)
            _world.Host.Advance(0.1);

        Assert.Equal([0, 2, 6, 14, 23], times);
        var response = Assert.Single(responses);
        Assert.Equal((500, "ProtocolError", "Oaks"), (response.StatusCode, response.Error, response.Data?.Name));
    }

    [Theory]
    [InlineData(200, """{ "name": "2024-01-02T03:04:05+02:00" }""", null, 200, null)]
    [InlineData(404, "{}", "HTTP 404", 404, "ProtocolError")]
    [InlineData(501, "{}", "HTTP 501", 501, "ProtocolError")]
    [InlineData(0, "", "Request timeout", PlatformNetworkResponse<object>.Timeout, "ConnectionError")]
    [InlineData(200, "no json", null, 200, null)]
    [InlineData(200, "", null, 200, null)]
    public void Request_is_not_retried_after_a_timeout_or_a_permanent_error(int status, string body, string? error, int code, string? message)
    {
        _world.RespondRaw("/clans", _ => new WebResponse(status, Encoding.UTF8.GetBytes(body), error));

        var response = Assert.Single(SendRequest(HTTPMethod.Get));

        Assert.Single(_world.Requests);
        Assert.Equal((code, message), (response.StatusCode, response.Error));
        Assert.Equal(body.StartsWith('{'), response.DeserializationException == null);
        if (body.Contains("2024"))
            Assert.Equal("2024-01-02T03:04:05+02:00", response.Data!.Name);
    }

    [Fact]
    public void Invalid_requests_fail_without_being_sent()
    {
        Assert.Equal("GET method does not allow payload", Assert.Single(SendRequest(HTTPMethod.Get, body: new { })).Error);
        Assert.Equal("Invalid HTTP method", Assert.Single(SendRequest(HTTPMethod.Unknown)).Error);
        Assert.Equal(-1, Assert.Single(SendRequest(HTTPMethod.Get, url: "no address")).StatusCode);
        Assert.Empty(_world.Requests);
    }

    [Theory]
    [InlineData("https://a.example/x?old=1", "https://a.example/x")]
    [InlineData("https://a.example/x", "https://a.example/x?c=3&b=2, 4&a=1", "a", "1", "b", "2", "c", "3", "b", "4")]
    [InlineData("https://a.example/x", "https://a.example/x?a%3Db=x%26y%23z%2B1", "a=b", "x&y#z+1")]
    public void Query_parameters_replace_the_existing_query_in_reverse_order(string url, string expected, params string[] pairs)
    {
        var parameters = new System.Collections.Specialized.NameValueCollection();
        for (var i = 0; i < pairs.Length; i += 2)
            parameters.Add(pairs[i], pairs[i + 1]);

        Assert.Equal(new Uri(expected), RequestUri.Build(url, parameters));
    }

    [Fact]
    public void Only_platform_services_receive_the_players_id()
    {
        var forged = new System.Collections.Specialized.NameValueCollection
        {
            ["Orvalis-Platform-Player-Id"] = "me",
            ["Content-Type"] = "text/plain",
            ["Mood"] = "good",
        };
        foreach (var url in new[] { Clans, "http://clans.orvalis.example/clans", "https://metrics.orvalis.example/", "https://clans.orvalis.example.evil.example/" })
            _world.Run(() => _networking.SendRequest<object>(HTTPMethod.Get, url, headers: forged));

        var id = OrvalisPlatform.Shared(_world.Host)!.Identification.Player.AccountId;
        Assert.Equal([id, null, null, null], _world.Requests.Take(4).Select(sent => sent.Headers.GetValueOrDefault("Orvalis-Platform-Player-Id")));
        Assert.All(_world.Requests, sent => Assert.Equal(("text/plain", "good"), (sent.Headers["Content-Type"], sent.Headers["Mood"])));
    }

    [Fact]
    public void Endpoint_defines_the_path_and_parameters_of_its_requests()
    {
        var search = Endpoint.Get<(string Name, int Limit), JArray>("/clans", static ask => [("term", ask.Name), ("limit", ask.Limit)]);
        var found = Endpoint.Post<string, JObject>(static name => $"/clans/{name}", static name => new { name });
        var service = new ServiceClient(_networking, PlatformServiceHosts.ClansHost);
        _world.Respond("/clans", _ => new[] { "Oaks" }).Respond("/clans/Elms", body => body).Respond("/clans/Ashes", _ => TestWorld.ErrorResponse(403));

        Assert.Equal("Oaks", (string?)_world.Await(() => service.Call(search, ("oak", 5))).Value[0]);
        Assert.Equal("?limit=5&term=oak", _world.Requests[0].Address.Query);
        Assert.Equal("Elms", (string?)_world.Await(() => service.Call(found, "Elms")).Value["name"]);
        var refusal = Assert.IsType<ServiceException>(_world.Await(() => service.Call(found, "Ashes")).Exception);
        Assert.Equal((403, "ProtocolError (403)"), (refusal.Code, refusal.Message));
    }

    private List<PlatformNetworkResponse<Clan>> SendRequest(
        HTTPMethod method,
        PlatformNetworkingOptions? options = null,
        object? body = null,
        string url = Clans)
    {
        var responses = new List<PlatformNetworkResponse<Clan>>();
        _world.Run(() => _networking.SendRequest<Clan>(method, url, options, body, callback: responses.Add));
        return responses;
    }

    // The name is an object so that the test notices if a string is converted to a date.
    private sealed record Clan(object Name);
}
