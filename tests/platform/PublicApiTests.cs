/*
 * Calls public methods of the platform and its modules directly and pins down their results,
 * including those for odd input such as null domains, a locked file or an invalid timeout. Most
 * tests build a platform in the shared _world, whose folder also holds the configuration and save
 * files that they write first. The test framework creates a new instance for each test case, so
 * each case gets its own world. The web request test makes a separate world that uses the network.
 */
using System.Text;
using Orvalis.Platform.Account;
using Orvalis.Platform.Metagame.Authentication;
using Orvalis.Platform.Metagame.Hooks;
using Orvalis.Platform.Persistence;
using Orvalis.Platform.Purchases;
using Orvalis.Platform.Utilities;
using Qel;
using Qel.Modules;

namespace Orvalis.Platform.Tests;

/// <summary>Mostly tests methods that only other games call.</summary>
public sealed class PublicApiTests : IDisposable
{
    private const string Id = "00000000-0000-4000-8000-000000000001";

    private readonly TestWorld _world = new TestWorld().WithAccounts();

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Platform_API_used_only_by_other_games_still_works()
    {
        Directory.CreateDirectory(Path.Combine(_world.Folder, "resources"));
        // The empty and the null domain must be skipped. DeepLink is still created below because
        // one usable domain remains.
        File.WriteAllText(Path.Combine(_world.Folder, "resources", "DeepLinkConfig.json"), """{"domains":["",null,"taloran.example"]}""");
#pragma warning disable CS0618 // Old games still use these obsolete members.
        // Pins the number itself, because reordering the enum would change it for games that use
        // the raw value.
        Assert.Equal(8, (int)PurchaseErrorType.ProductAlreadyOwned);
        var platform = _world.Build(static builder => builder
            .WithPlayer("private", Id, "Anna")
            .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = new TestAnalytics() })
            .WithAdjust("token", new AdjustOptions())
            .WithDeepLink());
        Assert.Same(platform.CloudSave, platform.Experimental.CloudSave);
#pragma warning restore CS0618
        Assert.Equal(Id, platform.Identification.Player.AccountId);
        // The braces match literally, since no number follows them as in a quantifier. Brand and
        // Device may be empty, but the other values need at least one character.
        Assert.Matches(
            "^PlatformDeviceInfo: Model=.+, Region={ RegionInfo: CountryCode=.+, LanguageCode=.+, TimeZoneOffset=.+ }, System={ SystemInfo: Platform=Android, Version=.+, Android={ SystemAndroidInfo: APILevel=[0-9]+, Brand=.*, Device=.* } }$",
            platform.DeviceInfo.ToString());
        Assert.NotNull(platform.Adjust);
        Assert.NotNull(platform.DeepLink);
        // The builder was not given a wallet, so the lookup returns null instead of throwing.
        Assert.Null(platform.Find<IWallet>());

        var starts = platform.Telemetry.Metrics.CreateCounter("starts", tags: [new("mood", "good")]);
        // A tag with two different values must not cause an exception.
        starts.Add(1, ("mood", "bad"));
        Assert.Contains(starts, platform.Telemetry.Metrics.GetCounterList());
        platform.Telemetry.Options = new TelemetryOptions { SamplingRate = 1 };
        Assert.Equal(1, platform.Telemetry.Options.SamplingRate);
        // The format needs two arguments and gets one, which makes string.Format throw. The logger
        // must write the unformatted text instead.
        platform.Logger.LogError("{0} and {1}", objects: ["one"]);
        _world.Host.Advance(0.1);
        Assert.Contains("{0} and {1}", _world.LogOutput.ToString());
        // This number has to be updated whenever a service is added or removed.
        Assert.Equal(25, PlatformServices.All.Count);
    }

    /// <summary>
    /// Covers a missing list, a null list and a file with no JSON at all. In each case the platform
    /// is still built, and a log message tells why DeepLink is null.
    /// </summary>
    [Theory]
    [InlineData("{}")]
    [InlineData("{ \"domains\": null }")]
    [InlineData("")]
    public void Game_starts_without_deep_links_if_no_domain_is_configured(string config)
    {
        Directory.CreateDirectory(Path.Combine(_world.Folder, "resources"));
        File.WriteAllText(Path.Combine(_world.Folder, "resources", "DeepLinkConfig.json"), config);

        Assert.Null(_world.Build(static builder => builder.WithDeepLink()).DeepLink);
        Assert.Contains("Deeplink Universal Domain is empty", _world.LogOutput.ToString());
    }

    [Fact]
    public void Previous_version_of_a_file_is_read_if_the_latest_has_the_wrong_type()
    {
        var files = new FilePersistency(Path.Combine(_world.Folder, "slots"));

        // The generic and the non-generic overload must behave alike, so both go through the same
        // steps.
        foreach (var read in new Func<string, object?>[] { files.Read<Dictionary<string, int>>, file => files.Read(file, typeof(Dictionary<string, int>)) })
        {
            files.Write("slot1", new Dictionary<string, int> { ["gems"] = 3 });
            // The latest version now holds a string, so reading a dictionary has to fall back to
            // the version before it, with 3 gems.
            files.Write("slot1", "hello");
            Assert.Equal(3, Assert.IsType<Dictionary<string, int>>(read("slot1"))["gems"]);
            // Must remove the older version too, or the next read would return the dictionary
            // again.
            Assert.True(files.Delete("slot1"));
            Assert.Null(read("slot1"));
        }
    }

    [Fact]
    public void Unreadable_file_is_not_overwritten_until_it_is_read_or_deleted()
    {
        var files = new FilePersistency(Path.Combine(_world.Folder, "slots"));
        Assert.True(files.Write("slot2", "hello"));
        Assert.Equal(("hello", "hello"), (files.Read<string>("slot2"), files.Read("slot2", typeof(string))));

        // Relies on the file being named exactly like its key.
        var path = Path.Combine(_world.Folder, "slots", "slot2");
        // Either a successful read or a deletion makes the file writable again.
        foreach (var settle in new Func<bool>[] { () => files.Read<string>("slot2") == "hello", () => files.Delete("slot2") })
        {
            // The exclusive lock makes the read fail, and the caller gets null.
            using (new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.None))
                Assert.Null(files.Read<string>("slot2"));
            // The lock is already released here. The write is refused because the failed read is
            // remembered, so content that nobody could load is not lost.
            Assert.False(files.Write("slot2", "new"));
            // Writing "hello" again restores the file for the next pass, which opens it and
            // expects that text.
            Assert.True(settle() && files.Write("slot2", "hello"));
        }
    }

    /// <summary>
    /// A timeout of 0 still gets the server's 200, while the other two end with status -1. In
    /// milliseconds, int.MaxValue seconds would no longer fit an int.
    /// </summary>
    [Theory]
    [InlineData(-5, -1)]
    [InlineData(0, 200)]
    [InlineData(int.MaxValue, -1)]
    public void Web_request_completes_even_if_its_timeout_is_invalid(int seconds, int status)
    {
        using var world = new TestWorld(overNetwork: true);
        world.Respond("/clans", static _ => new { });
        // This world has no accounts to sign in with, so automatic sign-in is turned off.
        var options = new PlatformAccountManagerOptions(DisableAutomaticAuthentication: true);
        var platform = world.Build(builder => builder.WithAccountManagerOptions(options));
        // SetResult throws when called twice, so the callback may come only once. If it never
        // came, the wait below could not succeed.
        var completion = new TaskCompletionSource<int>();
        world.Run(() => platform.NetworkClient.SendRequest<object>(
            HTTPMethod.Get,
            "https://clans.orvalis.example/clans",
            new PlatformNetworkingOptions { RequestTimeoutInSeconds = seconds },
            callback: response => completion.SetResult(response.StatusCode)));
        Assert.Equal(status, world.Await(() => completion.Task));
    }

    [Fact]
    public void Player_can_sign_in_even_if_an_authentication_handler_throws()
    {
        var calls = 0;
        var platform = _world.Build(builder => builder
            .WithAuthenticationResultHandler(static (_, _) => throw new InvalidOperationException("no"))
            .WithAuthenticationResultHandler((_, _) => calls++));
        // The count reaches 1 only if the second handler runs although the first one has thrown.
        _world.WaitUntil(() => calls == 1);
        PlatformAuthenticationResult? again = null;
        // Nothing waits for the result afterwards, so the callback must have come when Run
        // returns.
        _world.Run(() => platform.Account.CreateOrAuthenticate(result => again = result));
        Assert.NotNull(again?.Player);
    }

    [Fact]
    public void Utilities_used_only_by_other_games_still_work()
    {
        // In UTF-8 the text is the three bytes 61 C3 A9, which give exactly four Base64 characters
        // without padding.
        Assert.Equal("YcOp", Encoding.UTF8.ToBase64("aé"));
        Assert.Equal("aé", Encoding.UTF8.FromBase64("YcOp"));
        Assert.Null(Encoding.UTF8.ToBase64(""));
        Assert.Equal(6, Enums.AllValues<PlatformEnvironment>().Count);
        Assert.True(Errors.IsAccountBanned(new MetagameServerError("403", "")));
        // Parsing as a number would ignore the leading space and find 409, so this fails if the
        // code is compared that way.
        Assert.False(Errors.IsLoginConflict(new MetagameServerError(" 409", "")));
        Assert.NotEqual(Economy.Errors.NotInitialized, Economy.Errors.AlreadyInitialized);

        var hooks = new AuthenticationHooksBuilder(new HookJSONSerializer());
        hooks.AddCreateArgHook(new NoArgsHook(this, nameof(Greet)));
        // The result is encoded twice: the greeting becomes a JSON string, and that string becomes
        // an element of a JSON array.
        Assert.Equal("""["\"hello\""]""", Encoding.UTF8.GetString(hooks.Build().RequestCreate.CallHooks(null)));
    }

    [Fact]
    public void Module_API_used_only_by_other_games_still_works()
    {
        // Sends the method and the body back, so one comparison checks both.
        _world.RespondRaw("/x", static request => new(200, [.. Encoding.ASCII.GetBytes(request.Method + " "), .. request.Body], null));
        var parameters = new Dictionary<string, string> { ["a"] = "1", ["b"] = "2" };
        Assert.Equal("""PUT {"a":"1","b":"2"}""", _world.Await(() => SecureNetworking.Put("https://a.example", "x", null, null, parameters))!.DataAsText);
        // Without parameters the body is an empty JSON object, not an empty text.
        Assert.Equal("PATCH {}", _world.Await(static () => SecureNetworking.Patch("https://a.example", "x", null, null, null))!.DataAsText);
        _world.Run(() =>
        {
            // The setter accepts the value but has no effect.
            AppDateTime.IsEnabled = false;
            Assert.True(AppDateTime.IsEnabled);

            var monitor = Factory.CreatePerformanceMonitor(_world.Host.Create("Battle"));
            monitor.Start("battle");
            monitor.Stop();
            // There is nothing to compare here. The test fails if finishing a stopped monitor
            // throws.
            monitor.Finish(interrupted: true);

            string? refunded = null;
            StoreBinding.Instance!.OnRefundProduct += sku => refunded = sku;
            // Called directly in place of the app store, and it must raise the event with the same
            // SKU.
            StoreBinding.Instance.onRefundProduct("gems");
            Assert.Equal("gems", refunded);
            Assert.Null(ModuleData.Load<QualityConfig>());
        });
    }

    /// <summary>
    /// Called by name through NoArgsHook, so renaming it is fine only together with the nameof
    /// above.
    /// </summary>
    public string Greet() => "hello";
}
