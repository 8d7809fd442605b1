/*
 * Runs the platform with its services in a simulated world and checks start, use and disposal. The
 * first test builds one platform, connects it to a local TestServer, sends a request through
 * service after service and compares the order in which they end. The second starts and disposes
 * ten platforms and checks that no object, timer or reference remains. Responses must be
 * registered in TestWorld before the code that requests them runs, and calls to the platform go
 * through the world's Start, Await and Run.
 */
using System.Runtime.CompilerServices;
using Engine.Tests;
using NQuenda.Protos;
using Orvalis.Platform.Clans;
using Orvalis.Platform.Configuration;
using Taloran.Protocol.Tests.Quenda;

namespace Orvalis.Platform.Tests;

public sealed class AllServicesTests : IDisposable
{
    private readonly TestWorld _world = new TestWorld(overNetwork: true).WithAccounts();
    private readonly TestServer _server = new();
    private readonly TestAnalytics _events = new();
    /// <summary>
    /// Filled by End in the first test, one entry per service as it ends.
    /// </summary>
    private readonly List<string> _disposalOrder = [];

    public void Dispose()
    {
        _world.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void All_platform_services_work_together_and_are_disposed_in_order()
    {
        // Declared ahead of the platform because End captures it. It must be assigned before
        // anything is disposed, since End reads IsConnected.
        IMetagameConnection? connection = null;
        _events.Disposed = () => End("Analytics");
        foreach (var (name, native) in new[]
        {
            ("Notifications", "services.notifications.NotificationCenter"),
            ("DeepLink", "services.deeplink.DeepLinks"),
            ("ApplicationEvents", "core.applicationevents.ApplicationEvents"),
        })
        {
            // The platform finds these fakes by class name. Each one reports the service's name
            // when its listener is unregistered.
            _world.Host.Phone.Register($"com.orvalisgroup.platform.{native}", new FakePhoneClass(() => End(name)));
        }

        // The store and the wallet load these while initialising, without a call from the test, so
        // the responses have to exist before Build.
        _world.Respond("/v1/store-content", static _ => new { storeContent = new { } });
        _world.Respond("/v1/wallet/init", static _ => new { walletConfigJson = "{\"conversionRates\":[]}", walletBalance = new { currencies = new { } } });
        var platform = _world.Build(builder => builder
            .WithAudience(new AudienceOptions()).WithLiveOps(new LiveOpsOptions(7, "key"))
            .WithClans(new ClansOptions())
            .WithStore(new StoreOptions())
            .WithWallet(new WalletOptions())
            .WithMetagameConnection(
                "localhost",
                _server.Port,
                "blue",
                new MetagameConnectionOptions { CertificateName = _server.AuthorityFile, IsAutomaticReconnectionEnabled = false })
            .WithUserReport()
            .WithFriends(new FriendsOptions())
            .WithDeepLink(new DeepLinkConfig(["taloran.example"]))
            .WithAdjust("token")
            .WithNotificationCenter(new NotificationCenterOptions([new NotificationChannel("news", "News", "", NotificationImportance.Default)]))
            .WithLeaderboards()
            .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = _events }));
        // The order is fixed by the platform and not by the builder calls: Audience is requested
        // first but comes last. Some services, such as Purchases, appear without a builder call of
        // their own. EndsWith leaves open what precedes the list.
        Assert.EndsWith(
            ";TrackingTransparency;Analytics;Singular;Leaderboards;Notifications;Adjust;DeepLink;Friends;UserReport;Configuration;MetagameConnection;Wallet;Store;Purchases;Clans;Audience",
            _events.Events["PlatformSDKInitialized"]!["enabled_services"]);

        connection = platform.MetagameConnection!;
        // Connecting and accepting wait for each other, so both are started before either is
        // awaited. Awaiting Connect here would wait for a welcome that nobody sends.
        var connecting = _world.Start(() => connection.Connect());
        var accepting = Task.Run(() => _server.Accept(new Welcome { Serializer = "protobuf", BeatSeconds = 10 }));
        using var peer = _world.Await(() => accepting);
        Assert.True(_world.Await(() => connecting).IsSuccessful);
        // Needs two calls: the leaderboard is fetched by name, then its top entries. The name and
        // the count 1 both end up in the path.
        AssertSucceeds(
            "/l/global/top/1",
            new { members = new[] { new { publicID = "anna" } } },
            async () => await (await platform.Leaderboards!.Fetch("global")).FetchTopEntities(1));
        AssertSucceeds(
            "/deeplink",
            new { deep_link = new { short_link = "https://taloran.example/1" } },
            () => platform.DeepLink!.GenerateLink("sale", "half"));
        AssertSucceeds("/api/v1/relationships", new { }, () => platform.Friends!.ListAllRelationships());
        AssertSucceeds("/user-report/player", new { report_id = "r" }, () => platform.UserReport!.SendPlayerReport([], "", "", "", ""));
        AssertSucceeds(
            "/v1/configurations",
            new { configurations = new { inbox = new { } } },
            () => platform.Configuration!.FetchScopes(["inbox"], ConfigSource.Remote, new GetScopesArguments(TimeoutInSeconds: 1_000_000)));
        AssertSucceeds(
            "/api/v1/segments/evaluate",
            new { segments = Array.Empty<object>() },
            () => platform.Audiences!.Fetch(new Dictionary<string, object?>()));
        // SearchClans reports through callbacks, so a task completion source turns them into the
        // task AssertSucceeds expects. An error surfaces as an exception instead of a failed
        // result, and a second callback would throw because the task is already complete.
        AssertSucceeds("/games/brambletaloran:production/clans/search", new { success = true }, () =>
        {
            var completion = new TaskCompletionSource<Result<bool>>();
            platform.Clans!.SearchClans(
                new ClanQuery("oak"),
                _ => completion.SetResult(Result<bool>.Success(true)),
                error => completion.SetException(new InvalidOperationException($"{error}")));
            return completion.Task;
        });
        // These three initialise in the background, and the pending orders are requested only once
        // they are ready.
        _world.WaitUntil(() => platform.Wallet!.IsInitialized && platform.Store!.IsInitialized && platform.Purchases!.IsInitialized);
        AssertSucceeds("/v1/orders/pending", new { orders = Array.Empty<object>() }, platform.Store!.RequestPendingOrders);
        // Follows from hasPermission returning true in the fake.
        Assert.Equal(AuthorizationStatus.Authorized, platform.NotificationCenter!.AuthorizationStatus);

        _world.Run(platform.Dispose);
        // The suffix shows when the connection closed: analytics and notifications can still use
        // it while they end, whereas deep links and application events end after it. Moving a
        // service across that point changes its entry.
        Assert.Equal(["Analytics, connected", "Notifications, connected", "DeepLink", "ApplicationEvents"], _disposalOrder);

        void End(string service) => _disposalOrder.Add(connection!.IsConnected ? $"{service}, connected" : service);
    }

    [Fact]
    public void Restarting_the_platform_leaves_no_objects_or_timers_behind()
    {
        _world.Respond("/v1/store-content", static _ => new { storeContent = new { } });
        _world.Respond("/v1/wallet/init", static _ => new { walletConfigJson = "{\"conversionRates\":[]}", walletBalance = new { currencies = new { } } });
        _world.Respond("/api/v1/relationships", static _ => new { });
        // A platform can start before the objects of the previous one are destroyed.
        var former = Enumerable.Range(0, 10).Select(_ => StartAndEnd()).ToList();
        // Lets frames pass so that objects marked for destruction are really gone before the
        // checks. ToList has already run all ten starts by then; without it the query would be
        // lazy.
        _world.Host.Advance(0.1);
        _world.Host.Advance(0.1);
        // A listener, a waiting task or a thread that still used a platform would keep it in memory.
        _world.WaitUntil(() =>
        {
            // Collects again on each poll, because work that is still finishing may hold a
            // platform during the first collection.
            GC.Collect();
            return !former.Exists(static platform => platform.IsAlive);
        });
        // The build information belongs to the program and stays.
        Assert.Equal(["Qel.BuildInfo"], _world.Host.Scenes.SelectMany(static scene => scene.Roots).Select(static root => root.Name));
        // Polls, since the last waits may end slightly after the platforms have been collected.
        Poll.Until(() => _world.Clock.Waiting == 0, message: "Something is still waiting for the clock.");
    }

    /// <summary>
    /// Starts a platform, uses it, disposes it and returns only a weak reference. Without
    /// NoInlining the local variable could become part of the caller's frame and keep the platform
    /// alive, so the check for collected platforms could fail without a leak.
    /// </summary>
    [MethodImpl(MethodImplOptions.NoInlining)]
    private WeakReference StartAndEnd()
    {
        var platform = _world.Build(builder => builder
            .WithAnalytics("taloran", new AnalyticsOptions { CustomAnalytics = _events })
            .WithTelemetry(new TelemetryOptions { SamplingRate = 1 })
            .WithStore(new StoreOptions())
            .WithWallet(new WalletOptions())
            .WithDeepLink(new DeepLinkConfig(["taloran.example"]))
            .WithFriends(new FriendsOptions())
            .WithNotificationCenter(new NotificationCenterOptions([new NotificationChannel("news", "News", "", NotificationImportance.Default)])));
        // Each service does real work before the end, so disposal has something to clean up:
        // loaded data, a finished request, a scheduled notification and a metric.
        _world.WaitUntil(() => platform.Wallet!.IsInitialized && platform.Store!.IsInitialized && platform.Purchases!.IsInitialized);
        Assert.True(_world.Await(() => platform.Friends!.ListAllRelationships()).IsSuccessful);
        platform.NotificationCenter!.RequestAuthorization();
        var notification = new Notification("Chest", "is open") { FireTime = new DateTime(2027, 1, 1) };
        Assert.True(_world.Start(() => platform.NotificationCenter.ScheduleLocalNotification(notification)).IsSuccessful);
        // Removes earlier requests, so the wait below can only be met by metrics sent from here
        // on.
        _world.Requests.Clear();
        // Gives the telemetry a value to send, which makes its last upload observable.
        platform.Telemetry.Metrics.CreateCounter("starts").Add(1);
        _world.Run(platform.Dispose);
        _world.WaitUntil(() =>
        {
            // Requests may be added from another thread, and a list must not change while it is
            // being searched.
            lock (_world.Requests)
                return _world.Requests.Exists(static request => request.Address.AbsolutePath == "/v1/metrics");
        });
        return new WeakReference(platform);
    }

    /// <summary>
    /// Registers the response first and only then calls send, which is why callers pass a function
    /// and not a running task. The path in the message tells which service failed.
    /// </summary>
    private void AssertSucceeds<T>(string path, object response, Func<Task<Result<T>>> send)
    {
        _world.Respond(path, _ => response);
        var result = _world.Await(send);
        Assert.True(result.IsSuccessful, $"{path}: {result.Exception}");
    }

    /// <summary>A phone service that reports when the platform stops using it.</summary>
    private sealed class FakePhoneClass(Action ended)
    {
        /// <summary>
        /// The class is private and has no interface, so the platform can reach these methods only
        /// by name; renaming one compiles but breaks the call. One class stands in for three
        /// services and therefore carries the methods of each.
        /// </summary>
        public void register(object listener)
        {
        }

        /// <summary>
        /// The moment a service lets go of its listener counts as its end in the disposal order.
        /// </summary>
        public void unregister(object listener) => ended();

        public string getLaunchLink() => "";

        public string[] getChannels() => [];

        public void registerChannel(string id, string channel)
        {
        }

        public bool hasPermission() => true;

        public string? getOpeningNotification() => null;
    }
}
