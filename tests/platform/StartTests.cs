/*
 * Checks how the platform starts, signs in, stores its data and shuts down. WithAccounts makes a
 * TestWorld answer account requests with Secret as the security token, and a second world on the
 * folder of the first stands for a restart of the game. Damaged or blocked files are put into that
 * folder between or before the starts. Host time and the world's clock are moved separately: the
 * host drives the game, while the clock provides dates and the waits of background loops.
 */
using System.Runtime.CompilerServices;
using System.Text;
using Engine.Services;
using Engine.Tests;
using Logging;
using Newtonsoft.Json.Linq;
using Orvalis.Platform.Configuration;

namespace Orvalis.Platform.Tests;

public sealed class StartTests
{
    /// <summary>
    /// Distinctive enough to be searched for in logs, files and requests.
    /// </summary>
    private const string Secret = "s3cr3t-of-the-player";

    [Fact]
    public void First_start_creates_an_account_and_the_second_signs_in()
    {
        using var first = WithAccounts(new TestWorld());
        var platform = first.Build();
        first.Host.Advance(0.1);
        var id = platform.Identification.Player.AccountId;
        Assert.Equal("/accounts", Assert.Single(first.Requests).Address.AbsolutePath);
        Assert.Equal(Secret, platform.Identification.Player.AuthenticationToken);
        Assert.True(platform.Identification.IsFirstSession);
        // Separates the start of the session from its end. The last assertion takes the 20 minutes
        // off again, because the stored date is that of the start.
        first.Clock.Advance(TimeSpan.FromMinutes(20));

        using var second = WithAccounts(new TestWorld(first.Folder));
        second.Clock.Advance(TimeSpan.FromHours(1));
        platform = second.Build();
        second.Host.Advance(0.1);

        // A single request means that the restart signs in with the stored token and does not
        // create another account first.
        var sent = Assert.Single(second.Requests);
        Assert.Equal("/accounts:authenticate", sent.Address.AbsolutePath);
        Assert.Equal(Secret, (string?)Body(sent)["securityToken"]);
        Assert.Equal(id, platform.Identification.Player.AccountId);
        Assert.Equal(2, platform.Identification.SessionCount);
        Assert.Equal(first.Clock.GetUtcNow().UtcDateTime.AddMinutes(-20), platform.Identification.PreviousSessionStartDate);
    }

    [Fact]
    public void Authentication_callback_runs_before_success_or_failure_events()
    {
        using var world = WithAccounts(new TestWorld());
        var received = new List<string>();
        world.Build(builder => builder
            .WithAccountManagerOptions(new PlatformAccountManagerOptions(DisableAutomaticAuthentication: true))
            .WithAuthenticationResultHandler((_, _) => received.Add("nobody")));
        var manager = OrvalisPlatform.Shared(world.Host)!.Account;
        manager.OnPlayerAccountDataReceived += _ => received.Add($"data {manager.AuthenticationStatus}");
        manager.OnAuthenticated += () => received.Add($"authenticated {manager.AuthenticationStatus}");
        manager.OnFailedToAuthenticate += error => received.Add($"failed {error.Code} {manager.AuthenticationStatus}");

        // The first attempt fails with this response. WithAccounts then replaces it, so the second
        // attempt succeeds.
        world.Respond("/accounts", _ => TestWorld.ErrorResponse(409));
        world.Run(() => manager.CreateOrAuthenticate(result => received.Add($"asked {result.Error?.Message}")));
        WithAccounts(world);
        world.Run(() => manager.CreateOrAuthenticate(result => received.Add($"asked {result.Player!.AuthenticationToken.Length}")));
        // The player is already signed in, so the callback runs but none of the events is raised
        // again.
        world.Run(() => manager.CreateOrAuthenticate(_ => received.Add("known")));

        // After a failure, the callback runs before the event. After a success, the account data
        // comes first, while the status is still Authenticating, then the callback, and the status
        // has changed by the time OnAuthenticated is raised.
        Assert.Equal(
            [
                "asked ProtocolError (409)", "failed 409 Unauthenticated",
                "data Authenticating", $"asked {Secret.Length}", "authenticated Authenticated",
                "known",
            ],
            received);
    }

    [Fact]
    public void Security_token_never_appears_in_logs_or_files_or_on_other_servers()
    {
        using var world = WithAccounts(new TestWorld());
        world.RespondRaw("/elsewhere", _ => new WebResponse(302, [], "HTTP 302"));
        // Trace logs and a sampling rate of 1 produce as much output as possible, so that a leaked
        // token would show up.
        var platform = world.Build(builder => builder
            .WithLoggerOptions(new PlatformLoggerOptions(PlatformLogLevel.Trace) { LogUploadIntervalInSeconds = 5 })
            .WithTelemetry(new TelemetryOptions { SamplingRate = 1 }));
        world.Run(() => platform.NetworkClient.SendRequest<object>(HTTPMethod.Get, "https://stranger.example/elsewhere"));
        // Puts the token into an address, which must not reach the logs in that form either.
        world.Run(() => platform.NetworkClient.SendRequest<object>(
            HTTPMethod.Get,
            "https://accounts.orvalis.example/providers/facebook/accounts",
            queryParams: new() { ["providerUserToken"] = Secret }));
        world.Run(() => platform.Identification.Player.ToString());
        world.Host.Advance(1);
        world.Run(platform.Dispose);

        // Shows that the token was really in use. Without this, the checks below would also pass
        // if no request had ever carried it.
        Assert.Contains(world.Requests, sent => sent.Headers.ContainsValue(Secret));
        Assert.DoesNotContain(Secret, world.LogOutput.ToString());
        Assert.All(Directory.GetFiles(world.Folder, "*", SearchOption.AllDirectories), file => Assert.DoesNotContain(Secret, File.ReadAllText(file)));
        var otherHosts = world.Requests.Where(sent => sent.Address.Host is "stranger.example" or "metrics.orvalis.example" or "logs.orvalis.example").ToList();
        // Assert.All passes for an empty list, so there must be requests to look at.
        Assert.True(otherHosts.Count >= 3);
        Assert.All(otherHosts, sent =>
        {
            var body = Encoding.UTF8.GetString(sent.Body);
            // A body in quotes is Base64, in which the token would not be recognisable, so it is
            // decoded before the search.
            Assert.DoesNotContain(Secret, body.StartsWith('"') ? Encoding.ASCII.GetString(Convert.FromBase64String(body.Trim('"'))) : body);
            if (sent.Address.Host != "logs.orvalis.example")
                Assert.DoesNotContain(Secret, string.Join(" ", sent.Headers.Values));
        });
    }

    [Fact]
    public void Game_starts_quickly_without_logging_exceptions_if_no_server_responds()
    {
        // No responses are registered, not even for accounts.
        using var world = new TestWorld();
        var platform = world.Build();
        var fetched = world.Await(() => platform.Configuration!.FetchScopes(["client-config", "inbox"], ConfigSource.Remote, new GetScopesArguments()));

        Assert.False(fetched.IsSuccessful);
        // Covers the start and the fetch together, so neither may wait long for a server.
        Assert.True(world.Host.Time < 4);
        Assert.DoesNotContain(world.LogEntries, entry => entry.Kind == LogKind.Exception);
        // The ID has its full length without any response, so it is created on the device.
        Assert.Equal(36, platform.Identification.Player.AccountId.Length);
    }

    /// <summary>
    /// Some of these cannot be parsed at all. Others are valid JSON of the wrong kind, such as
    /// null, a list or a number as the ID, and get past the parser.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("   ")]
    [InlineData("{")]
    [InlineData("null")]
    [InlineData("[1, 2]")]
    [InlineData("{}")]
    [InlineData("{\"accountId\": null, \"currentInstall\": null, \"securityToken\": \"protected:AAAA\", \"id\": 7}")]
    [InlineData("\0\0\0\0\0\0\0\0")]
    public void Player_can_sign_in_even_if_all_stored_files_are_damaged(string damage)
    {
        using var first = WithAccounts(new TestWorld());
        first.Build();
        first.Host.Advance(0.1);
        foreach (var file in Directory.GetFiles(first.Folder, "*", SearchOption.AllDirectories))
            File.WriteAllText(file, damage);

        using var second = WithAccounts(new TestWorld(first.Folder));
        var platform = second.Build();
        second.Host.Advance(0.1);

        // No stored copy of the token is left, so it must have come from the account response
        // again.
        Assert.Equal(Secret, platform.Identification.Player.AuthenticationToken);
        // Parsing errors may be logged, but any other exception means that damaged data got
        // further than the parser.
        Assert.DoesNotContain(second.LogEntries, entry => entry.Kind == LogKind.Exception && entry.Error is not Newtonsoft.Json.JsonException);
    }

    [Fact]
    public void Game_still_works_if_no_files_can_be_written()
    {
        using var world = WithAccounts(new TestWorld());
        // A file with the name of a folder prevents the folder from being created, and so anything
        // from being stored in it.
        foreach (var folder in new[] { "Production-Data", "configuration-data" })
            File.WriteAllText(Path.Combine(world.Folder, folder), "in the way");
        world.Respond("/v1/configurations", _ => new { configurations = new { inbox = new { } } });

        var platform = world.Build();
        // Moves the clock back by a day after the start; the fetch below must succeed regardless.
        world.Clock.AdjustTime(world.Clock.GetUtcNow().AddDays(-1));

        Assert.Equal(Secret, platform.Identification.Player.AuthenticationToken);
        Assert.True(world.Await(() => platform.Configuration!.FetchScopes(["inbox"], ConfigSource.Remote, new GetScopesArguments())).IsSuccessful);
        Assert.DoesNotContain(world.LogEntries, entry => entry.Kind == LogKind.Exception);
        Assert.Contains(world.LogEntries, entry => entry.Text.Contains("memory-only"));
        // The scope is stored separately from the fetch, so this message may arrive after the
        // result.
        world.WaitUntil(() => world.LogEntries.Any(static entry => entry.Text.Contains("Could not store a scope")));
    }

    /// <summary>
    /// The first record is cut off and contains no ID, so the ID has to be found in other stored
    /// data. In the other two, one of the two IDs is correct and the other is damaged, and the
    /// correct one must win. The test replaces {id} with the real ID.
    /// </summary>
    [Theory]
    [InlineData("{ \"accountId\": ")]
    [InlineData("{ \"accountId\": \"{id}\", \"publicId\": \"damaged\" }")]
    [InlineData("{ \"accountId\": \"damaged\", \"publicId\": \"{id}\" }")]
    public void Account_survives_a_damaged_player_file(string record)
    {
        using var first = WithAccounts(new TestWorld());
        var id = first.Build().Identification.Player.AccountId;
        File.WriteAllText(Path.Combine(first.Folder, "Production-Data", "player_data.json"), record.Replace("{id}", id));

        using var second = WithAccounts(new TestWorld(first.Folder));

        Assert.Equal(id, second.Build().Identification.Player.AccountId);
        // Signing in, rather than creating an account, shows that the token survived as well.
        Assert.Equal("/accounts:authenticate", second.Requests[0].Address.AbsolutePath);
    }

    [Fact]
    public void Disposed_platform_stops_its_loops_and_can_be_garbage_collected()
    {
        using var world = WithAccounts(new TestWorld());
        // Select is lazy, so ToList is what runs the three rounds. Each platform must be disposed
        // of before the next is built, because a world does not accept two at once.
        var former = Enumerable.Range(0, 3).Select(_ => BuildAndDispose(world)).ToList();
        world.Build(static builder => builder.WithAnalytics("taloran"));

        // One collection may come too early, while a loop that is ending still holds a reference,
        // so it is repeated until all three are gone.
        world.WaitUntil(() =>
        {
            GC.Collect();
            return !former.Exists(static platform => platform.IsAlive);
        });
    }

    [Fact]
    public void New_account_is_saved_even_if_it_arrives_after_the_platform_is_disposed()
    {
        using var world = WithAccounts(new TestWorld());
        var late = new TaskCompletionSource();
        // Holds back the responses until late is completed. It must be set before the build, which
        // sends the account request.
        world.ResponseGate = late.Task;
        var former = world.Build();
        world.Run(former.Dispose);
        late.SetResult();
        world.WaitUntil(() => File.Exists(Path.Combine(world.Folder, "Production-Data", "platform_account_manager.json")));
        // The response was saved to disk for the next start, but the disposed platform itself did
        // not take over the token.
        Assert.Empty(former.Identification.Player.AuthenticationToken);

        var platform = world.Build();
        // Proves that the late account was read from the file, since a player without one would
        // have been sent to /accounts.
        Assert.Equal("/accounts:authenticate", world.Requests[^1].Address.AbsolutePath);
        Assert.Equal(Secret, platform.Identification.Player.AuthenticationToken);
    }

    [Fact]
    public void Platform_can_be_built_after_a_failed_attempt_but_not_twice()
    {
        using var world = WithAccounts(new TestWorld());

        Assert.Throws<ArgumentException>(() => world.Build(builder => builder.WithPlayer("no id")));
        // Fails later than the invalid ID above, in the middle of the build. The exception reaches
        // the caller unchanged, and neither failure may leave a platform registered, or the next
        // build would throw.
        var failing = new MetagameConnectionOptions { Client = _ => throw new FormatException() };
        Assert.Throws<FormatException>(() => world.Build(builder => builder.WithMetagameConnection("localhost", 1, "blue", failing)));
        world.Build();
        Assert.Throws<InvalidOperationException>(() => world.Build());
    }

    /// <summary>Builds a platform and disposes of it. Returns a weak reference to one of its services, to find memory leaks.</summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static WeakReference BuildAndDispose(TestWorld world)
    {
        // The method is not inlined, so its local variables are gone when the caller collects
        // garbage. Otherwise, they could keep the platform alive.
        var platform = world.Build(static builder => builder
            .WithAnalytics("taloran")
            .WithLoggerOptions(new PlatformLoggerOptions { LogUploadIntervalInSeconds = 5 })
            .WithTelemetry(new TelemetryOptions { FlushInterval = 0 }));
        // Disposing of the platform before both loops wait on the clock would not show that
        // waiting loops are stopped.
        Poll.Until(() => world.Clock.Waiting == 2, message: "The two loops are not running.");
        world.Run(platform.Dispose);
        Poll.Until(() => world.Clock.Waiting == 0, message: "A loop is still running.");
        return new WeakReference(platform.Identification);
    }

    private static TestWorld WithAccounts(TestWorld world) => world.WithAccounts(Secret);

    private static JObject Body(WebRequest request) => JObject.Parse(Encoding.UTF8.GetString(request.Body));
}
