/*
 * Checks link parsing, invitations, install attribution, friends and leaderboards, mostly through
 * a platform that talks to canned responses in _world. Start registers an account response and
 * builds the platform; the tests then add responses by path and call a service through Await.
 * Several checks read the latest request, so they depend on the order of the calls before them.
 * The leaderboard test opens further worlds on the same folder to see what the cache on disk still
 * offers. Link parsing, entity casts and cache hashes are tested without a platform.
 */
using System.Text;
using Newtonsoft.Json;
using Orvalis.Platform.DeepLinks;
using Orvalis.Platform.Leaderboards;
using Qel.Modules.Device;

namespace Orvalis.Platform.Tests;

/// <summary>Tests deep links, friends and leaderboards.</summary>
public sealed class SocialTests : IDisposable
{
    private static readonly DeepLinkConfig Domains = new(["taloran.example"]);

    private readonly TestWorld _world = new();

    public void Dispose() => _world.Dispose();

    /// <summary>
    /// The ID is the last segment of the path, without a trailing slash, query or fragment, and the
    /// case of the host does not matter. The ID becomes part of request paths such as /deeplink/i1,
    /// so ".." and an encoded slash must give null.
    /// </summary>
    [Theory]
    [InlineData("https://taloran.example/x/Ab12/", "Ab12")]
    [InlineData("taloran://TALORAN.example/Ab12?x=1#y", "Ab12")]
    [InlineData("https://taloran.example/", null)]
    [InlineData("https://elsewhere.example/Ab12", null)]
    [InlineData("taloran://taloran.example/x/..", null)]
    [InlineData("https://taloran.example/..%2Finstalls", null)]
    [InlineData("no link", null)]
    [InlineData("", null)]
    public void Deep_link_is_only_recognised_if_it_belongs_to_the_game(string link, string? shortId) =>
        Assert.Equal(shortId, DeepLinkService.GetShortLinkIdFromUrl(link, Domains));

    [Fact]
    public void Friend_invitation_is_only_claimed_after_the_player_signs_in()
    {
        var claims = new List<Result<FriendshipStarted>>();
        var signIn = new TaskCompletionSource();
        // The invitation is the link that launched the game, so it is there before the platform is
        // built. The sale link arrives later, through the pipe, while the game is running.
        _world.Host.Service<OpenedLinks>().LaunchLink = "https://taloran.example/i1";
        _world.Respond("/deeplink/i1", static _ => new { deep_link = new { action_id = "friendsinvitetoken", short_id = "i1", payload = "{\"token\":\"t1\"}" } })
            .Respond("/deeplink/other", static _ => new { deep_link = new { action_id = "sale", payload = "{\"token\":\"t2\",\"percent\":20}" } })
            .Respond("/api/v1/invites/token/claim", static body => new { firstTime = (string?)body["token"] == "t1" })
            .Respond("/accounts", body => new { account = new { id = body["id"], securityToken = "s" } });
        var platform = _world.Build(builder => builder
            .WithAccountManagerOptions(new PlatformAccountManagerOptions(DisableAutomaticAuthentication: true))
            .WithDeepLink(Domains)
            .WithFriends(new FriendsOptions(claims.Add)));
        var discounts = new List<Discount>();
        platform.DeepLink!.Subscribe<Discount>("sale", discounts.Add);
        // The data folder identifies the running game. No game uses this one, so nobody receives
        // the link.
        Assert.False(LinkPipe.TrySend(Path.Combine(_world.Folder, "elsewhere"), "https://taloran.example/other"));
        // Repeated because the game may not be listening to its pipe yet.
        _world.WaitUntil(() => LinkPipe.TrySend(_world.Folder, "https://taloran.example/other"));
        _world.WaitUntil(() => discounts.Count > 0);
        // The payload also contains a token, which Discount has no property for, and writes
        // "percent" in lower case. Neither prevents it from being read.
        Assert.Equal([new Discount(20)], discounts);
        Assert.Equal(new Discount(20), platform.DeepLink.GetSessionParameter<Discount>("sale"));
        // Parameters are found by action ID, here "sale"; "other" is only the short ID of the
        // link. The nullable type makes a missing parameter null, where a plain Discount would be
        // a struct with 0 percent.
        Assert.Null(platform.DeepLink.GetSessionParameter<Discount?>("other"));
        Assert.DoesNotContain(_world.Requests, static sent => sent.Address.AbsolutePath.EndsWith("claim", StringComparison.Ordinal));

        _world.Run(() => platform.Account.CreateOrAuthenticate());
        _world.WaitUntil(() => claims.Count > 0);

        // The response sets firstTime only for token "t1", so this also proves that the claim used
        // the token of the invitation and not "t2" of the sale link.
        Assert.True(Assert.Single(claims).Value.IsFirstTime);
        // The claim is the latest request. It carries the security token from the /accounts
        // response, which did not exist before the sign-in.
        Assert.Equal("s", _world.Requests[^1].Headers["Orvalis-Platform-Player-Token"]);
        // If the game restarts within the program, it does not follow the link again.
        Assert.Equal("", _world.Host.Service<OpenedLinks>().getLaunchLink());
    }

    [Fact]
    public void Install_is_attributed_to_the_deep_link_that_led_to_it()
    {
        var links = Start(static builder => builder.WithDeepLink(Domains)).DeepLink!;
        var received = new List<Attribution>();
        links.OnAttribution += received.Add;
        // Repeats the short ID from the request, so finding "i1" in the attribution shows that
        // CreateInstallEvent sent it.
        _world.Respond("/install", static body => new
        {
            install_event = new
            {
                Id = "e1",
                timestamp = 7,
                platform_environment = "production",
            },
            originating_deeplink = new { short_id = body["originating_deeplink_short_id"], payload = "{}" }
        })
            .Respond("/deeplink", static body => new { deep_link = new { payload = body["payload"] } })
            .Respond("/installs/i1", static _ => new { installs = new[] { new { Id = "e1", originating_deeplink_short_id = "i1" } } });

        // The response returns the payload it was sent, which shows that null properties are
        // written and not left out.
        Assert.Equal(
            """{"Percent":20,"Note":null}""",
            _world.Await(() => links.GenerateLink("sale", new { Percent = 20, Note = (string?)null })).Value.PayloadString);
        var install = _world.Await(() => links.CreateInstallEvent("i1")).Value;

        Assert.Equal(("e1", PlatformEnvironment.Production, 7), (install.Id, install.Environment, install.Timestamp));
        // One install event both raises OnAttribution and sets the Attribution property.
        Assert.Equal(("e1", "i1"), (Assert.Single(received).TrackerId, links.Attribution!.OriginatingDeepLink.ShortId));
        Assert.Equal("i1", Assert.Single(_world.Await(() => links.FetchInstallEvents("i1")).Value).OriginatingDeepLinkShortId);
        Assert.Equal("ShortId can't be null", _world.Await(() => links.FetchInstallEvents("")).Exception!.Message);
        // No response is registered for "gone", so the request itself fails. The empty ID above
        // gets a message of its own.
        Assert.StartsWith("Failed to list installs from deep link: ", _world.Await(() => links.FetchInstallEvents("gone")).Exception!.Message);
    }

    [Fact]
    public void Friends_list_is_loaded_page_by_page()
    {
        var friends = Start(static builder => builder.WithDeepLink(Domains).WithFriends(new FriendsOptions())).Friends!;
        // The first request has no cursor and gets "p2", which leads to the last page. That page
        // contains a null friend and neither invitations nor a cursor.
        _world.RespondRaw("/api/v1/relationships", static request => Json(request.Address.Query == "?cursor=p2"
            ? """{"friends":[null]}"""
            : """{"friends":[{"accountId":"a","since":"2026-01-02T03:04:05Z"}],"outgoingInvites":[{"accountId":"b"}],"nextCursor":"p2"}"""));

        var first = _world.Await(() => friends.ListAllRelationships()).Value;
        var second = _world.Await(() => friends.ListAllRelationships(first.NextCursor)).Value;

        Assert.Equal([new Friend("a", new DateTime(2026, 1, 2, 3, 4, 5, DateTimeKind.Utc))], first.Items.Friends);
        // A list that is missing from the response is empty, not null.
        Assert.Equal(("b", 0), (first.Items.Outgoing[0].AccountId, first.Items.Incoming.Count));
        // The null entry becomes a friend with an empty ID instead of being dropped, and a null
        // cursor marks the end.
        Assert.Equal(("", null), (second.Items.Friends[0].AccountId, second.NextCursor));
    }

    [Fact]
    public void Failed_friend_invitation_reports_the_reason()
    {
        var friends = Start(static builder => builder.WithDeepLink(Domains).WithFriends(new FriendsOptions())).Friends!;
        _world.RespondRaw("/api/v1/invites/create", static _ => new Engine.Services.WebResponse(201, [], null));
        // Cancelling succeeds although this body is not valid JSON, so only the status matters
        // there.
        _world.RespondRaw("/api/v1/invites/cancel", static _ => Json("gone"));
        _world.Respond("/api/v1/invites/token", static _ => TestWorld.ErrorResponse(401));

        Assert.Equal("unexpected error: 201", _world.Await(() => friends.CreateRelationshipInvite("b")).Exception!.Message);
        Assert.True(_world.Await(() => friends.CancelRelationshipInvite("b")).IsSuccessful);
        Assert.Equal("unauthorized", _world.Await(() => friends.GenerateInviteLink(true)).Exception!.Message);
        // Replaces the 401 response. The link response is valid this time, so the missing token
        // alone makes the next call fail.
        _world.Respond("/api/v1/invites/token", static _ => new { })
            .Respond("/deeplink", static _ => new { deep_link = new { short_link = "https://taloran.example/i1" } });
        Assert.False(_world.Await(() => friends.GenerateInviteLink(true)).IsSuccessful);
        _world.Respond("/api/v1/invites/token", static _ => new { token = "t" });
        Assert.True(_world.Await(() => friends.GenerateInviteLink(true)).IsSuccessful);
        // The payload is a JSON text within the JSON body, hence the escaped quotes. The latest
        // request is the one that creates the link.
        Assert.Contains("""{\"token\":\"t\"}""", Encoding.UTF8.GetString(_world.Requests[^1].Body));
    }

    [Fact]
    public void Leaderboards_are_cached_for_12_hours()
    {
        // Puts the query into the metadata, so that the assertion on the entries also checks the
        // page size that was sent.
        _world.RespondRaw("/l/weekly/top/1", static request => Json($$$"""{"members":[{"publicID":"anna","score":9,"rank":1,"metadata":{"Flag":"{{{request.Address.Query}}}"}}]}"""));
        // Returns the members in another order than requested and leaves out "carl".
        _world.RespondRaw("/l/weekly/members", static _ => Json("""{"members":[{"publicID":"ben","score":3,"rank":2,"metadata":{}},{"publicID":"anna","score":9,"rank":1}]}"""));
        _world.Respond("/l/weekly/members/nobody/around", static _ => new { members = Array.Empty<object>() });
        var board = Read<Badge>(Start(static builder => builder.WithLeaderboards()));

        var top = _world.Await(() => board.FetchTopEntities(25)).Value;
        _world.Await(() => board.FetchEntities(["anna", "ben", "carl"]));
        // The response is successful but has no members, which is reported as 404.
        Assert.Equal(404, Assert.IsType<LeaderboardException>(_world.Await(() => board.FetchEntitiesAroundEntity("nobody", 1)).Exception).StatusCode);
        Assert.IsType<ArgumentOutOfRangeException>(_world.Await(() => board.FetchTopEntities(101)).Exception);

        Assert.Equal([new Entity<Badge>("anna", 9, 1, new Badge("?pageSize=25"))], top);
        Assert.Equal("""{"publicID":"anna","score":9,"rank":1}""", JsonConvert.SerializeObject(new Entity("anna", 9, 1)));
        // The hours add up: the entries are still known 12 hours after they were fetched, but not
        // after 13.
        foreach (var (hours, isKnown) in new[] { (12, true), (1, false) })
        {
            _world.Clock.Advance(TimeSpan.FromHours(hours));
            // A new world on the same folder has nothing in memory, so whatever it knows was
            // stored on disk. It has its own clock, which must be set to the same time.
            using var later = new TestWorld(_world.Folder);
            later.Clock.SetUtcNow(_world.Clock.GetUtcNow());
            var platform = later.Build(static builder => builder.WithLeaderboards());
            board = Read<Badge>(platform);
            Assert.Equal(isKnown, board.TryGetCachedTopEntities(out var known, 25));
            Assert.Equal(isKnown ? top : [], known);
            Assert.Equal(isKnown, board.TryGetCachedEntities(["anna", "ben"], out _));
            // The server never returned "carl", and one unknown ID is enough to make the whole
            // lookup fail, even while the other two are cached.
            Assert.False(board.TryGetCachedEntities(["anna", "ben", "carl"], out _));
            // This Badge has the same name but expects a number where the cache holds
            // "?pageSize=25". Such an entry counts as unknown and must not throw.
            Assert.False(Read<NextVersion.Badge>(platform).TryGetCachedTopEntities(out _, 25));
        }
    }

    [Fact]
    public void Casting_a_leaderboard_entry_fails_if_its_metadata_has_another_type()
    {
        var (badge, bare) = (new Badge("oak"), new Entity("anna", 9, 1));
        Entity<object> open = bare;

        // Compared with a plain entity, the metadata does not count.
        Assert.Equal(bare, new Entity<Badge>("anna", 9, 1, badge));
        // The conversion from a plain entity leaves an empty object as metadata, not null. That is
        // why the last cast below throws, while null metadata turns into the default value, 0 for
        // an int.
        Assert.Equal("""{"publicID":"anna","score":9,"rank":1,"metadata":{}}""", JsonConvert.SerializeObject(open));
        Assert.Equal(new Entity<Badge>("anna", 9, 1, badge), (Entity<Badge>)(open with { Metadata = badge }));
        Assert.Equal(new Entity<int>("anna", 9, 1, 0), (Entity<int>)(open with { Metadata = null }));
        Assert.Throws<InvalidCastException>(() => (Entity<Badge>)open);
    }

    /// <summary>
    /// The expected numbers are fixed because entries stored by an earlier run could not be found
    /// under a different hash.
    /// </summary>
    [Theory]
    [InlineData("abc", 1099313834)]
    [InlineData("", 371857150)]
    public void Leaderboard_cache_hashes_never_change(string text, int key) => Assert.Equal(key, LeaderboardCache.Hash(text));

    private static ILeaderboard<T> Read<T>(IOrvalisPlatform platform) => platform.Leaderboards!.Fetch<T>("weekly").Result;

    private static Engine.Services.WebResponse Json(string text) => new(200, Encoding.UTF8.GetBytes(text), null);

    private IOrvalisPlatform Start(Func<OrvalisPlatformBuilder, OrvalisPlatformBuilder> with)
    {
        // Has to be registered before the platform is built, because building it starts the
        // sign-in. Returning the ID that was sent lets the player keep it.
        _world.Respond("/accounts", static body => new { account = new { id = body["id"], securityToken = "s" } });
        return _world.Build(with);
    }

    private sealed record Badge(string Flag);

    private readonly record struct Discount(int Percent);

    private static class NextVersion
    {
        public sealed record Badge(int Flag);
    }
}
