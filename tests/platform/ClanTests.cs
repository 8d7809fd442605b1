using Orvalis.Platform.Clans;

namespace Orvalis.Platform.Tests;

public sealed class ClanTests : IDisposable
{
    private const string Id = "00000000-0000-4000-8000-000000000001";
    private const string Game = "/games/brambletaloran:production";

    private readonly TestWorld _world = new();
    private readonly List<string> _events = [];
    private readonly List<ClanError?> _initializationErrors = [];

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(404, "Clan was not found", ClanErrorType.ClanNotFound, "Clan was not found")]
    [InlineData(409, "Game was not found, clan was not found", ClanErrorType.AppNotFound, "Game was not found, clan was not found")]
    [InlineData(409, "Cannot deny membership for player p1", ClanErrorType.Forbidden, "Cannot deny membership for player p1")]
    [InlineData(409, "Cannot deny membership that was already approved or denied", ClanErrorType.AlreadyProcessed, "Cannot deny membership that was already approved or denied")]
    [InlineData(500, "Text index required", ClanErrorType.AppNotFound, "Text index required")]
    [InlineData(503, "Text index required", ClanErrorType.ServerError, "Text index required")]
    [InlineData(400, "Clan was not found", ClanErrorType.InvalidInputData, "Clan was not found")]
    [InlineData(401, "Clan was not found", ClanErrorType.Forbidden, "Unauthorized request to Clans service")]
    [InlineData(200, "Clan was not found", ClanErrorType.ServerError, "An unknown error happened when making a request")]
    [InlineData(418, null, ClanErrorType.ServerError, "Unknown reason")]
    public void Clan_error_type_depends_on_response_status_and_reason(int status, string? reason, ClanErrorType type, string expected)
    {
        var clans = Start();
        var body = reason == null ? "{}" : $"{{\"success\":false,\"reason\":\"{reason}\"}}";
        _world.RespondRaw($"{Game}/clans/c1/memberships/application/deny", _ => TestWorld.ErrorResponse(status, body) with
        {
            Error = status == 200 ? null : "refused",
        });

        Assert.Equal(new ClanError(type, expected), AwaitCallback<ClanError>(callback => clans.DenyMembership("c1", "p1", null, callback)));
        Assert.Equal($"MembershipDeniedFailed c1 p1 Error {type}: {expected}", _events[^1]);
    }

    [Fact]
    public void Each_clan_action_sends_its_request_and_analytics_event()
    {
        var clans = Start();
        var oaks = new ClanBuilder("Oaks").WithPrivacySettings(PrivacySettings.Private).WithRegion("EU").Build("c1");
        const string Member = $$"""{"playerPublicID":"p2","requestorPublicID":"{{Id}}"}""";
        (Action<Action> Change, string Sent)[] changes =
        [
            (done => clans.UpdateClan(oaks, done), $$"""PUT c1 {"name":"Oaks","metadata":{},"ownerPublicID":"{{Id}}","allowApplication":true,"autoJoin":false,"region":"EU","description":null}"""),
            (done => clans.JoinClan("c1", "Elder", "hi", _ => done()), $$"""POST c1/memberships/application {"level":"Elder","playerPublicID":"{{Id}}","message":"hi"}"""),
            (done => clans.ApproveMembership("c1", "p2", done), $"POST c1/memberships/application/approve {Member}"),
            (done => clans.DenyMembership("c1", "p2", done), $"POST c1/memberships/application/deny {Member}"),
            (done => clans.PromoteMember("c1", "p2", done), $"POST c1/memberships/promote {Member}"),
            (done => clans.DemoteMember("c1", "p2", done), $"POST c1/memberships/demote {Member}"),
            (done => clans.RemoveMember("c1", "p2", done), $"POST c1/memberships/delete {Member}"),
            (done => clans.TransferOwnership("c1", "p2", done), """POST c1/transfer-ownership {"playerPublicID":"p2"}"""),
        ];
        foreach (var (change, sent) in changes)
        {
            _world.RespondRaw($"{Game}/clans/{sent.Split(' ')[1]}", static _ => new(200, "{\"success\":true}"u8.ToArray(), null));
            AwaitCallback<bool>(callback => change(() => callback(true)));
            var request = _world.Requests[^1];
            Assert.Equal(sent, $"{request.Method} {request.Address.AbsolutePath[$"{Game}/clans/".Length..]} {System.Text.Encoding.UTF8.GetString(request.Body)}");
        }
        Assert.Equal(
            ["ClanUpdated", "MembershipRequested", "MembershipApproved", "MembershipDenied", "MemberPromoted", "MemberDemoted", "MemberRemoved", "ClanOwnershipTransferred"],
            _events.TakeLast(changes.Length).Select(static name => name.Split("Succeeded")[0]));
    }

    [Fact]
    public void Clan_requests_fail_immediately_if_the_clan_id_is_empty()
    {
        var clans = Start();
        var received = new List<string>();
        _world.Run(() => clans.LeaveClan("", null, error => received.Add(error.Reason)));
        _world.Run(() => clans.GetClanById("", null, error => received.Add(error.Reason)));
        Assert.Equal(["Clan has invalid identifier", "Clan has invalid identifier"], received);
    }

    [Theory]
    [InlineData("leave", """{"success":true,"clans":{"owned":[{"publicID":"c1"}]}}""", true, "MemberLeftClanSucceeded")]
    [InlineData("memberships/delete", """{"success":true,"memberships":[{"clan":{"publicID":"c1"}}]}""", true, "MemberLeftClanSucceeded")]
    [InlineData("memberships/delete", """{"success":true,"memberships":[{"clan":{"publicID":"c1"}}]}""", false, "MemberLeftClanFailed")]
    public void Leaving_a_clan_succeeds_if_only_the_response_is_lost(string path, string player, bool leaves, string expectedEvent)
    {
        var clans = Start();
        var (isIn, tries) = (true, 0);
        _world.RespondRaw($"{Game}/players/{Id}", _ => new(200, System.Text.Encoding.UTF8.GetBytes(isIn ? player : """{"success":true}"""), null));
        _world.RespondRaw($"{Game}/clans/c1/{path}", _ =>
        {
            isIn &= !leaves;
            return tries++ == 0 ? new(0, [], "line lost") : TestWorld.ErrorResponse(404, """{"reason":"Membership was not found"}""");
        });

        Assert.Equal(leaves, AwaitCallback<bool>(callback => clans.LeaveClan("c1", () => callback(true), _ => callback(false))));
        Assert.Contains(_events, name => name.StartsWith(expectedEvent, StringComparison.Ordinal));
    }

    [Fact]
    public void Clan_service_returns_recommendations_and_search_results()
    {
        var clans = Start();
        _world.Respond("/clans/games/brambletaloran:production/recommend", static body =>
            body.ContainsKey("region") || (int)body["size"]! != 20 || (int)body["clanMaxPlayers"]! != 30
                ? TestWorld.ErrorResponse(400)
                : new
                {
                    clans = new[] { new
                    {
                        publicID = "c1",
                        name = "Oaks",
                        membershipCount = 3,
                        allowApplication = true,
                        region = new { Valid = false, String = "x" },
                        description = new { Valid = true, String = "old" },
                    } },
                });
        _world.RespondRaw($"{Game}/clans/search", static request =>
        {
            var clans = $$"""{"success":true,"clans":[{"publicID":"c2","name":"{{request.Address.Query}}","allowApplication":true,"autoJoin":true},{"publicID":"c3","metadata":{"flag":null} }]}""";
            return new(200, System.Text.Encoding.UTF8.GetBytes(clans), null);
        });

        Assert.Equal(
            [new ClanSummary("c1", "Oaks", 3, null, "old", PrivacySettings.Private, null, 30)],
            AwaitCallback<IReadOnlyList<ClanSummary>>(callback => clans.GetClanRecommendation(new ClanRecommendationFilter(Region: ""), callback)));
        Assert.DoesNotContain("Orvalis-Platform-Player-Token", _world.Requests[^1].Headers.Keys);
        Assert.Equal(
            [new ClanSummary("c2", "?term=a%26b", 0, "", "", PrivacySettings.Public, null, 30)],
            AwaitCallback<IReadOnlyList<ClanSummary>>(callback => clans.SearchClans(new ClanQuery("a&b", Limit: 1, OrderSettings.SlotsAvailable), callback)));
    }

    [Fact]
    public void Clan_cache_contains_the_players_memberships_and_roles()
    {
        var clans = Start("""
            {"success":true,"publicID":"p1","name":"Anna","clans":{"owned":[{"publicID":"oaks"},{"publicID":"yews"}],"approved":[{"publicID":"elms"},{"publicID":"firs"}]},
             "memberships":[{"clan":{"publicID":"yews"}},{"approved":true,"level":"Chief","clan":{"publicID":"oaks"}},{"approved":true,"level":"Member","clan":{"publicID":"elms"}},{"approved":true,"banned":true,"clan":{"publicID":"pines"}}]}
            """);
        clans.LogLevel = PlatformLogLevel.Warn;
        Assert.Equal((true, PlatformLogLevel.Warn), (clans.IsInitialized, clans.LogLevel));
        var cache = clans.Cache!;

        Assert.Equal(new PlayerClanInfo("Anna", "p1"), cache.Player);
        Assert.Equal(["oaks", "yews"], cache.GetOwnedClans().Select(static clan => clan.ClanID));
        Assert.Equal(["elms"], cache.GetClans().Select(static clan => clan.ClanID));
        Assert.Equal((true, false, true, false), (cache.IsMember("elms"), cache.IsMember("pines"), cache.IsOwner("oaks"), cache.IsOwner("elms")));
        Assert.Equal(("Chief", null), (cache.GetLevel("oaks"), cache.GetLevel("pines")));
    }

    [Fact]
    public void Players_clan_memberships_and_applications_exclude_bans_and_denials()
    {
        var clans = Start();
        _world.Respond($"{Game}/players/p1", static _ => new
        {
            success = true,
            publicID = "p1",
            name = "Anna",
            memberships = new[]
            {
                Membership("in", approved: true),
                Membership("asked"),
                Membership("out", approved: true, banned: true),
                Membership("no", denied: true),
            },
        });

        Assert.Equal(
            ["in"],
            AwaitCallback<IReadOnlyList<ClanMembership>>(callback => clans.GetPlayerMemberships("p1", callback)).Select(static clan => clan.ClanID));
        Assert.Equal(
            [new ClanMembershipRequest("asked", "hi", "p1", "Anna")],
            AwaitCallback<IReadOnlyList<ClanMembershipRequest>>(callback => clans.GetPlayerMembershipRequests("p1", callback)));

        static object Membership(string clan, bool approved = false, bool denied = false, bool banned = false) =>
            new { approved, denied, banned, level = "Member", message = "hi", clan = new { publicID = clan, name = clan } };
    }

    [Fact]
    public void Missing_names_in_clan_responses_are_replaced_with_empty_strings()
    {
        var clans = Start();
        _world.RespondRaw($"{Game}/clans/c1", static _ => Read(
            """{"success":true,"publicID":"c1","owner":{"publicID":"p1"},"roster":[{"level":null,"player":{"publicID":"p2","approver":{}}}],"memberships":{"pendingApplications":[{"player":{"publicID":"p3"}}]}}"""));
        _world.RespondRaw($"{Game}/players/p2", static _ => Read("""{"success":true,"clans":{"approved":[{"publicID":"c1"}]},"memberships":[{"approved":true,"clan":{"publicID":"c1"}}]}"""));

        Assert.Equal(
            [new ClanMember(0, "Owner", "p1", "", null, null), new ClanMember(0, "", "p2", "", "", "")],
            AwaitCallback<Clan>(callback => clans.GetClanById("c1", callback, Refuse)).Roster);
        Assert.Equal(
            [new ClanMembershipRequest("c1", null, "p3", "")],
            AwaitCallback<IReadOnlyList<ClanMembershipRequest>>(callback => clans.GetClanMembershipRequests("c1", callback, Refuse)));
        Assert.Equal(
            [new ClanMembership("c1", "", 0, null, "")],
            AwaitCallback<IReadOnlyList<ClanMembership>>(callback => clans.GetPlayerMemberships("p2", callback, Refuse)));

        static Engine.Services.WebResponse Read(string text) => new(200, System.Text.Encoding.UTF8.GetBytes(text), null);

        static void Refuse(ClanError error) => Assert.Fail($"{error}");
    }

    [Fact]
    public void Clan_service_reports_why_it_could_not_start()
    {
        _world.Respond(Game, static _ => TestWorld.ErrorResponse(409, """{"reason":"out of order"}"""));
        Build();
        _world.WaitUntil(() => _initializationErrors.Count > 0);
        Assert.Equal(
            "ServerError: failed initializing clans from backend service. Please, check your internet connection, required for initializing Clans: out of order",
            _initializationErrors[0]!.ToString());
    }

    private T AwaitCallback<T>(Action<Action<T>> call) => _world.Await(() =>
    {
        var completion = new TaskCompletionSource<T>();
        call(completion.SetResult);
        return completion.Task;
    });

    private IClansCenter Start(string player = "{\"success\":true}")
    {
        _world.Respond(Game, static _ => new { success = true, maxMembers = 30, membershipLevels = new { Guest = (int?)null } });
        _world.RespondRaw($"{Game}/players/{Id}", _ => new(200, System.Text.Encoding.UTF8.GetBytes(player), null));
        var clans = Build();
        _world.WaitUntil(() => _initializationErrors.Count > 0);
        Assert.Null(_initializationErrors[0]);
        return clans;
    }

    private IClansCenter Build()
    {
        _world.Respond("/accounts", static body => new { account = new { id = body["id"], securityToken = "s" } });
        return _world.Build(builder => builder
            .WithPlayer(Id)
            .WithAnalytics("taloran", new AnalyticsOptions([new EventRecorder(_events, "Clans", "clanId", "playerId", "error")]))
            .WithClans(new ClansOptions((_, error) => _initializationErrors.Add(error)))).Clans!;
    }
}
