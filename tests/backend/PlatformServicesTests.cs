using System.Diagnostics;
using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Taloran.Backend.Web;

namespace Taloran.Backend.Tests;

public sealed class PlatformServicesTests(TestServer server) : IClassFixture<TestServer>
{
    private readonly string _id = Guid.NewGuid().ToString();

    [Fact]
    public async Task Sign_in_to_an_account_requires_its_token()
    {
        using var web = server.CreateWebClient();
        var token = await Create(web, new { tenantId = "game", id = _id });

        Assert.Equal(HttpStatusCode.Unauthorized, await Authenticate(web, "guess"));
        Assert.Equal(HttpStatusCode.OK, await Authenticate(web, token));
    }

    [Fact]
    public async Task Repeated_sign_up_returns_the_same_token_until_the_player_signs_in()
    {
        using var web = server.CreateWebClient();
        var account = new { tenantId = "game", id = _id, accountData = new { platform = "linux" } };

        var token = await Create(web, account);
        // The response was lost, so the client sends the request again.
        Assert.Equal(token, await Create(web, account));

        // A wrong token does not count as signing in.
        await Authenticate(web, "guess");
        Assert.Equal(token, await Create(web, account));
        await Authenticate(web, token);
        Assert.Equal(HttpStatusCode.Conflict, (await web.PostAsJsonAsync("/accounts", account)).StatusCode);
    }

    [Fact]
    public async Task Repeated_sign_up_fails_once_any_request_has_used_the_token()
    {
        using var web = await SignUp("game", _id);

        // This request uses the token, although there is no such document.
        Assert.Equal(HttpStatusCode.NotFound, (await web.GetAsync("/documents/save")).StatusCode);

        Assert.Equal(HttpStatusCode.Conflict, (await web.PostAsJsonAsync("/accounts", new { tenantId = "game", id = _id })).StatusCode);
    }

    [Fact]
    public async Task New_clans_are_limited_per_IP_address()
    {
        var server = new TestServer();
        await server.InitializeAsync();
        var responses = new List<HttpStatusCode>();
        for (var i = 0; i < 15; i++)
        {
            using var web = await SignUp("game", $"{Guid.NewGuid()}", server);
            for (var j = 0; j < 3; j++)
            {
                var metadata = Enumerable.Range(0, 14).ToDictionary(static key => $"{key}", static _ => new string('x', 1000));
                var clan = new { publicID = Guid.NewGuid(), name = "Owls", metadata, autoJoin = true, region = "", description = "" };
                responses.Add((await web.PostAsJsonAsync("/games/game/clans", clan)).StatusCode);
            }
        }
        await server.DisposeAsync();

        Assert.All(responses[..20], static response => Assert.Equal(HttpStatusCode.OK, response));
        Assert.Equal(HttpStatusCode.TooManyRequests, responses[^1]);
    }

    [Fact]
    public async Task New_accounts_are_limited_per_IP_address()
    {
        var server = new TestServer();
        await server.InitializeAsync();
        using var web = server.CreateWebClient();
        var responses = new List<HttpStatusCode>();
        for (var i = 0; i < 200; i++)
            responses.Add((await web.PostAsJsonAsync("/accounts", new { tenantId = "game", id = Guid.NewGuid() })).StatusCode);
        await server.DisposeAsync();

        Assert.All(responses[..100], static response => Assert.Equal(HttpStatusCode.OK, response));
        Assert.Contains(HttpStatusCode.TooManyRequests, responses);
    }

    [Fact]
    public async Task Repeated_sign_up_returns_the_same_token_after_many_rejected_sign_ups()
    {
        var server = new TestServer();
        await server.InitializeAsync();
        using var web = server.CreateWebClient();
        var account = new { tenantId = "game", id = _id };
        var token = await Create(web, account);
        var responses = new List<HttpResponseMessage>();
        while (responses.Count < 1200)
        {
            var requests = Enumerable.Range(0, 20).Select(_ => web.PostAsJsonAsync("/accounts", new { tenantId = "game", id = Guid.NewGuid() }));
            responses.AddRange(await Task.WhenAll(requests));
        }
        var again = await Create(web, account);
        await server.DisposeAsync();

        Assert.Contains(responses, static response => response.StatusCode == HttpStatusCode.TooManyRequests);
        Assert.Equal(token, again);
    }

    [Fact]
    public async Task Slowly_growing_document_does_not_use_up_the_storage_quota()
    {
        using var web = await SignUp("game", _id);
        for (var i = 0; i < 300; i++)
        {
            // Specifies the length, like the game. Otherwise, the server would count the maximum and delay the requests.
            var text = $$"""{"document":"{{new string('x', i)}}"}""";
            Assert.Equal(HttpStatusCode.OK, (await web.PostAsync("/documents/diary", new StringContent(text, null, "application/json"))).StatusCode);
        }
    }

    [Fact]
    public async Task Account_token_is_needed_to_link_a_login_but_not_to_recover_the_account()
    {
        using var web = server.CreateWebClient();
        var token = await Create(web, new { tenantId = "game", id = _id });
        var link = new { tenantId = "game", accountId = _id, providerUserId = "marshal", providerUserToken = "test" };
        Assert.Equal(HttpStatusCode.Unauthorized, (await web.PostAsJsonAsync("/providers/test/accounts", link)).StatusCode);
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Player-Id", _id);
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Player-Token", token);

        Assert.Equal(HttpStatusCode.OK, (await web.PostAsJsonAsync("/providers/test/accounts", link)).StatusCode);

        using var newDevice = server.CreateWebClient();
        var found = await newDevice.GetFromJsonAsync<JsonObject>("/providers/test/accounts?tenantId=game&providerUserId=marshal&providerUserToken=test");
        Assert.Equal(_id, (string?)found!["account"]!["id"]);
        Assert.Equal(HttpStatusCode.OK, await Authenticate(web, (string)found["account"]!["securityToken"]!));
    }

    [Fact]
    public async Task Public_documents_are_separate_from_private_ones_and_must_be_smaller()
    {
        using var web = server.CreateWebClient();
        var token = await Create(web, new { tenantId = "game", id = _id });
        Assert.Equal(HttpStatusCode.Unauthorized, (await web.GetAsync($"/accounts/{_id}/providers?tenantId=game")).StatusCode);
        foreach (var (name, value) in new[] { ("Tenant-Id", "game"), ("Player-Id", _id), ("Player-Token", token) })
            web.DefaultRequestHeaders.Add($"Orvalis-Platform-{name}", value);
        Assert.Equal(HttpStatusCode.OK, (await web.GetAsync($"/accounts/{_id}/providers?tenantId=game")).StatusCode);

        Assert.Equal(HttpStatusCode.NotFound, (await web.GetAsync("/documents/deck")).StatusCode);
        await web.PostAsJsonAsync("/documents/deck", new { document = new[] { "axe" } });
        await web.PostAsJsonAsync("/public-documents/deck", new { document = new { name = "Anna" } });
        Assert.Equal(HttpStatusCode.OK, (await web.PostAsJsonAsync("/documents/save", new { document = new int[30_000] })).StatusCode);
        Assert.Equal(HttpStatusCode.BadRequest, (await web.PostAsJsonAsync("/public-documents/deck", new { document = new int[3000] })).StatusCode);

        var saved = await web.GetFromJsonAsync<JsonObject>("/documents/deck");
        Assert.Equal("""["axe"]""", saved!["document"]!["data"]!.ToJsonString());
        var response = await web.PostAsJsonAsync("/get-public-documents/deck", new { public_account_ids = new[] { _id, "nobody" } });
        var shown = await response.Content.ReadFromJsonAsync<JsonObject>();
        Assert.Equal($$$"""[{"accountId":"{{{_id}}}","data":{"name":"Anna"}}]""", shown!["documents"]!.ToJsonString());
        Assert.Equal(HttpStatusCode.NotImplemented, (await web.PostAsJsonAsync("/user-report/player", new { })).StatusCode);
    }

    [Fact]
    public async Task Storage_quota_limits_new_documents_but_not_updates_of_existing_ones()
    {
        var separateServer = new TestServer();
        await separateServer.InitializeAsync();
        using var web = await SignUp("game", _id, separateServer);
        var responses = new List<HttpStatusCode>();
        foreach (var id in (int[])[1, 2, 3, 4, 1, 1, 1, 1])
            responses.Add((await web.PostAsJsonAsync($"/documents/{id}", new { document = new string((char)('a' + responses.Count), 120_000) })).StatusCode);
        await separateServer.DisposeAsync();

        Assert.Equal(3, responses.IndexOf(HttpStatusCode.TooManyRequests));
        Assert.Equal(1, responses.Count(static response => response != HttpStatusCode.OK));
    }

    [Fact]
    public async Task Document_lookups_are_delayed_if_there_are_too_many()
    {
        var separateServer = new TestServer();
        await separateServer.InitializeAsync();
        using var web = await SignUp("game", _id, separateServer);
        var request = new { public_account_ids = Enumerable.Range(0, 100).Select(static player => $"{player}") };
        var watch = Stopwatch.StartNew();
        var responses = await Task.WhenAll(Enumerable.Range(0, 26).Select(_ => web.PostAsJsonAsync("/get-public-documents/deck", request)));
        var seconds = watch.Elapsed.TotalSeconds;
        await separateServer.DisposeAsync();

        Assert.All(responses, static response => Assert.Equal(HttpStatusCode.OK, response.StatusCode));
        // The limit allows 2,000 lookups at once, and 500 more per second.
        Assert.InRange(seconds, 1.2, 60);
    }

    [Fact]
    public async Task Documents_with_invalid_Unicode_or_too_deep_nesting_are_rejected()
    {
        using var web = server.CreateWebClient();
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Player-Token", await Create(web, new { tenantId = "game", id = _id }));
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Player-Id", _id);
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Tenant-Id", "game");
        string[] documents = ["\"\\ud800\"", "{\"\\udc00\":1}", Nest(62), Nest(61)];
        var responses = new List<(HttpStatusCode Kept, HttpStatusCode Shown)>();

        foreach (var document in documents)
        {
            responses.Add((
                await Post("/public-documents/deck", $$"""{"document":{{document}}}"""),
                await Post("/get-public-documents/deck", $$"""{"public_account_ids":["{{_id}}"]}""")));
        }

        Assert.Equal([.. Enumerable.Repeat((HttpStatusCode.BadRequest, HttpStatusCode.OK), 3), (HttpStatusCode.OK, HttpStatusCode.OK)], responses);
        Assert.Equal(HttpStatusCode.BadRequest, await Post("/get-public-documents/deck", """{"public_account_ids":[null]}"""));
        Assert.Equal(HttpStatusCode.BadRequest, await Post("/games/game/clans", $$"""{"publicID":"{{_id}}","name":"Owls","metadata":{"crest":null},"autoJoin":true}"""));

        static string Nest(int levels) => new string('[', levels) + new string(']', levels);

        async Task<HttpStatusCode> Post(string path, string body)
        {
            using var content = new StringContent(body, null, "application/json");
            return (await web.PostAsync(path, content)).StatusCode;
        }
    }

    [Theory]
    [InlineData("/games/game/clans/search?term=Owls")]
    [InlineData("/leaderboards")]
    public async Task Unsupported_web_services_return_an_error_with_an_explanation(string path)
    {
        using var player = await SignUp("game", _id);
        using var response = await player.GetAsync(path);
        var content = await response.Content.ReadFromJsonAsync<JsonObject>();

        Assert.Equal(HttpStatusCode.NotImplemented, response.StatusCode);
        Assert.NotEmpty((string?)content!["reason"] ?? "");
        Assert.Equal((string?)content["message"], (string?)content["reason"]);
    }

    [Fact]
    public async Task Clan_keeps_its_latest_50_applications_but_does_not_count_them_as_members()
    {
        using var owner = await SignUp("game", _id);
        var draft = new { publicID = _id, name = "Owls", metadata = new { }, autoJoin = false, region = "", description = "" };
        await owner.PostAsJsonAsync("/games/game/clans", draft);
        var applicants = new List<string>();
        for (var i = 0; i < 52; i++)
        {
            applicants.Add(Guid.NewGuid().ToString());
            using var applicant = await SignUp("game", applicants[^1]);
            var response = await applicant.PostAsJsonAsync($"/games/game/clans/{_id}/memberships/application", new { level = "Member", message = "" });
            Assert.Equal(HttpStatusCode.OK, response.StatusCode);
        }

        var clan = await owner.GetFromJsonAsync<JsonObject>($"/games/game/clans/{_id}");
        Assert.Equal(1, (int?)clan!["membershipCount"]);
        var memberships = (await owner.GetFromJsonAsync<JsonObject>($"/games/game/players/{_id}"))!["memberships"]!.AsArray();
        Assert.Equal("Owls", (string?)Assert.Single(memberships)!["clan"]!["name"]);
        // The latest applications are still pending. Players whose application was removed can apply elsewhere.
        Assert.Equal(applicants[2..], clan["memberships"]!["pendingApplications"]!.AsArray().Select(static member => (string)member!["player"]!["publicID"]!));
        Assert.Empty((await owner.GetFromJsonAsync<JsonObject>($"/games/game/players/{applicants[0]}"))!["memberships"]!.AsArray());
    }

    [Fact]
    public async Task Invitations_from_another_game_neither_work_nor_displace_valid_ones()
    {
        using var host = await SignUp("game", _id);
        using var impostor = await SignUp("other", _id);
        using var guest = await SignUp("game", Guid.NewGuid().ToString());
        var invitation = await Invite(host);
        var forged = "";
        for (var i = 0; i < 50; i++)
            forged = await Invite(impostor);

        Assert.Equal(HttpStatusCode.NotFound, await Claim(forged));
        Assert.Equal(HttpStatusCode.OK, await Claim(invitation));


        static async Task<string> Invite(HttpClient web) =>
            (string)(await (await web.PostAsync("/api/v1/invites/token", null)).Content.ReadFromJsonAsync<JsonObject>())!["token"]!;

        async Task<HttpStatusCode> Claim(string token) => (await guest.PostAsJsonAsync("/api/v1/invites/token/claim", new { token })).StatusCode;
    }

    [Fact]
    public async Task Deep_links_have_a_payload_limit_and_only_the_latest_are_kept()
    {
        using var web = server.CreateWebClient();
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Player-Token", await Create(web, new { tenantId = "game", id = _id }));
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Player-Id", _id);
        web.DefaultRequestHeaders.Add("Orvalis-Platform-Tenant-Id", "game");
        var links = new List<string>();
        for (var i = 0; i < 60; i++)
            links.Add((string)(await (await CreateLink($"{i}")).Content.ReadFromJsonAsync<JsonObject>())!["deep_link"]!["short_id"]!);

        Assert.Equal(HttpStatusCode.NotFound, (await web.GetAsync("/deeplink/" + links[0])).StatusCode);
        Assert.Equal("59", (string?)(await web.GetFromJsonAsync<JsonObject>("/deeplink/" + links[^1]))!["deep_link"]!["payload"]);
        Assert.Equal(HttpStatusCode.BadRequest, (await CreateLink(new string('x', 10_000))).StatusCode);
        Assert.Equal(HttpStatusCode.RequestEntityTooLarge, (await CreateLink(new string('x', 20_000))).StatusCode);

        Task<HttpResponseMessage> CreateLink(string payload) =>
            web.PostAsJsonAsync("/deeplink", new { action_id = "gift", domain = "example.org", payload, seconds_to_expire = 0 });
    }

    [Theory]
    [InlineData("/accounts", "{}")]
    [InlineData("/accounts", "{\"tenantId\":\"game\",\"id\":\"../../etc\"}")]
    [InlineData("/accounts", "{\"tenantId\":\"\\ud800\",\"id\":\"00000000-0000-0000-0000-000000000001\"}")]
    [InlineData("/accounts", "{\"tenantId\":\"game\",\"id\":\" 00000000-0000-0000-0000-000000000001 \"}")]
    [InlineData("/accounts:authenticate", "[1,2")]
    [InlineData("/purchases", "{\"playerId\":null,\"productId\":\"gems_pouch\",\"orderId\":\"1\"}")]
    public async Task Invalid_web_requests_are_rejected(string path, string body)
    {
        using var web = server.CreateWebClient();
        using var content = new StringContent(body, null, "application/json");

        Assert.Equal(HttpStatusCode.BadRequest, (await web.PostAsync(path, content)).StatusCode);
    }

    [Fact]
    public async Task Random_web_requests_do_not_cause_server_errors()
    {
        string[] paths =
        [
            "/accounts", "/accounts:authenticate", "/providers/test/accounts", "/documents/a", "/public-documents/a", "/get-public-documents/a", "/deeplink",
            "/api/v1/invites/token/claim", "/games/game/clans", $"/games/game/clans/{_id}/memberships/application", $"/games/game/clans/{_id}/memberships/delete", "/purchases",
        ];
        string[] fields =
        [
            "tenantId", "id", "accountId", "securityToken", "providerUserId", "providerUserToken", "document", "public_account_ids", "action_id", "domain", "payload", "seconds_to_expire",
            "token", "publicID", "name", "metadata", "autoJoin", "region", "level", "message", "playerPublicID", "playerId", "productId", "orderId",
        ];
        string[] values =
        [
            "null", "\"\"", "\"\\u0000%2F\"", "\"\\ud83d\"", "-2147483648", "1e999", "[null]", "[\"\"]", "{\"\":\"\"}", "{\"a\":null}", "true",
            $"\"{new string('\u0130', 2000)}\"",
        ];
        var random = new Random(3);
        var server = new TestServer();
        await server.InitializeAsync();
        using var web = await SignUp("game", _id, server);
        var clan = new { publicID = _id, name = "Owls", metadata = new { }, autoJoin = true, region = "", description = "" };
        await web.PostAsJsonAsync("/games/game/clans", clan);
        var failures = new List<string>();

        foreach (var path in paths)
        {
            for (var i = 0; i < 50; i++)
            {
                var body = "{" + string.Join(',', fields.Select(field => $"\"{field}\":{Choose(field)}")) + "}";
                using var content = new StringContent(body, null, "application/json");
                if ((await web.PostAsync(path, content)).StatusCode == HttpStatusCode.InternalServerError)
                    failures.Add($"{path} {body}");
            }
        }
        await server.DisposeAsync();

        Assert.Empty(failures);

        // Most values are valid so that the server does not reject every request because of its first field.
        string Choose(string field) => random.Next(8) == 0 ? values[random.Next(values.Length)] : field switch
        {
            "seconds_to_expire" => "2147483647",
            "autoJoin" => "true",
            "metadata" => "{}",
            "public_account_ids" => "[]",
            "id" or "publicID" => $"\"{Guid.NewGuid()}\"",
            _ => "\"x\"",
        };
    }

    [Fact]
    public async Task Configuration_requests_cannot_read_files_outside_the_served_folder()
    {
        using var web = server.CreateWebClient();
        var folder = Directory.CreateTempSubdirectory("taloran").FullName;
        await File.WriteAllTextAsync(Path.Combine(folder, "secret.json"), "{}");
        var secret = Path.GetRelativePath(Path.Combine(TestServer.Game.Value.Folder, "metagame"), Path.Combine(folder, "secret"));

        var names = Uri.EscapeDataString($"client-config, inbox, {secret}");
        var found = await web.GetFromJsonAsync<JsonObject>($"/v1/configurations?project=taloran&configurationScopes={names}");
        Directory.Delete(folder, true);

        Assert.Equal(["client-config", "inbox"], found!["configurations"]!.AsObject().Select(static scope => scope.Key));
    }

    [Fact]
    public async Task Configuration_files_are_read_again_after_a_change()
    {
        var folder = Directory.CreateTempSubdirectory("taloran").FullName;
        await using var app = IsolatedWebApp.CreateBuilder(static kestrel => kestrel.Listen(IPAddress.Loopback, 0)).Build();
        new PlatformEndpoints(null!, folder, acceptsUnverifiedLogins: false).AddTo(app);
        await app.StartAsync();
        using var web = new HttpClient();

        // A client requests the file while it is still empty. Its time may be the same once it is complete.
        Assert.Equal("{}", await Read("", hour: 1));
        Assert.Equal("""{"news":{"text":"old"}}""", await Read("""{ "text": "old" }""", hour: 1));
        Assert.Equal("""{"news":{"text":"new"}}""", await Read("""{ "text": "new" }""", hour: 2));
        Directory.Delete(folder, true);

        async Task<string> Read(string text, int hour)
        {
            var file = Path.Combine(folder, "news.json");
            await File.WriteAllTextAsync(file, text);
            File.SetLastWriteTimeUtc(file, new DateTime(2027, 1, 1, hour, 0, 0, DateTimeKind.Utc));
            var found = await web.GetFromJsonAsync<JsonObject>($"{app.Urls.First()}/v1/configurations?configurationScopes=news");
            return found!["configurations"]!.ToJsonString();
        }
    }

    private async Task<HttpClient> SignUp(string tenant, string id, TestServer? separateServer = null)
    {
        var web = (separateServer ?? server).CreateWebClient();
        var token = await Create(web, new { tenantId = tenant, id });
        foreach (var (name, value) in new[] { ("Tenant-Id", tenant), ("Player-Id", id), ("Player-Token", token) })
            web.DefaultRequestHeaders.Add($"Orvalis-Platform-{name}", value);
        return web;
    }

    private static async Task<string> Create(HttpClient web, object account)
    {
        var response = await (await web.PostAsJsonAsync("/accounts", account)).Content.ReadFromJsonAsync<JsonObject>();
        return (string)response!["account"]!["securityToken"]!;
    }

    private async Task<HttpStatusCode> Authenticate(HttpClient web, string token) =>
        (await web.PostAsJsonAsync("/accounts:authenticate", new { tenantId = "game", accountId = _id, securityToken = token })).StatusCode;
}
