/*
 * Runs the same cluster scenarios with members in one process or connected through real NATS and
 * etcd servers. A test first sets _overNetwork, then adds members with Join, which picks the
 * transport and passes discovery events to a Listener. Calls go through Call, and the events are
 * read one by one with Next. xUnit creates a new instance of the class for each test case, so
 * members and key prefix belong to one case, while the servers in Services are shared.
 * DisposeAsync terminates what Join has added.
 */
using System.Collections.Concurrent;
using System.Reflection;
using Engine.Tests;
using NQuenda;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Protos;
using Xunit.Sdk;

namespace Taloran.Protocol.Tests.Quenda;

/// <summary>Tests how servers join, call each other and leave: in one process, and over NATS and etcd.</summary>
public sealed class ClusterTests : IClassFixture<ClusterTests.Services>, IAsyncLifetime
{
    /// <summary>
    /// The route starts with the server type, but handlers are registered without it, as
    /// "matchRemote.endMatch".
    /// </summary>
    private static readonly Route EndMatch = Route.FromString("metagame.matchRemote.endMatch");

    private readonly Services _services;
    private readonly LocalCluster _local = new();
    /// <summary>
    /// A random prefix keeps test cases that share one etcd from discovering each other's servers.
    /// </summary>
    private readonly string _prefix = $"{Guid.NewGuid()}/";
    private readonly List<QuendaCluster> _members = [];
    private bool _overNetwork;
    /// <summary>
    /// The network side of the member that joined last, or null in one process.
    /// </summary>
    private NatsCluster? _newest;

    public ClusterTests(Services services) => _services = services;

    public Task InitializeAsync() => Task.CompletedTask;

    /// <summary>
    /// Some tests have already terminated a member themselves, so Terminate must tolerate a second
    /// call.
    /// </summary>
    public Task DisposeAsync() => Task.WhenAll(_members.Select(static member => member.Terminate()));

    [Theory]
    [InlineData(false)]
    [OverNetwork]
    public async Task Servers_discover_each_other_in_any_order_and_notice_departures(bool overNetwork)
    {
        _overNetwork = overNetwork;
        var (early, late) = (new Listener(), new Listener());
        // The ids contain a dot and a space on purpose. A dot separates the tokens of a NATS
        // subject and a space is not allowed in one, so ids cannot be used there unchanged.
        await Join("m.1", "metagame", early);
        var game = await Join("g 1", "game", new Listener());
        await Join("m2", "metagame", late);
        // Members watch only the other server type, so the first news for both is the game server
        // and not the other metagame server.
        Assert.Equal("+g 1", await early.Next());
        Assert.Equal("+g 1", await late.Next());
        await game.Terminate();

        Assert.Equal("-g 1", await early.Next());
        Assert.Equal("-g 1", await late.Next());
    }

    [Theory]
    [InlineData(false)]
    [OverNetwork]
    public async Task Remote_call_returns_a_response_or_the_reason_for_its_failure(bool overNetwork)
    {
        _overNetwork = overNetwork;
        var metagame = await Join("m.1", "metagame", new Listener());
        var game = await Join("g 1", "game", new Listener());
        // This call has to come before the registration below, as it tests a server that is known
        // but has no handler.
        var early = await Assert.ThrowsAsync<QuendaRouteNotFoundException>(() => Call(game, "m.1"));
        metagame.RegisterRemote<EndMatchRequest, SimpleResponse>("matchRemote.endMatch", async request =>
        {
            await Task.Yield();
            // An empty map makes the handler fail. "quiet" gives an empty response, which Protobuf
            // encodes as zero bytes and which must still count as success.
            return request.Map == ""
                ? throw new InvalidOperationException("no", new ArgumentException("where was that?"))
                : new SimpleResponse { Msg = request.Map == "quiet" ? "" : request.Map };
        });

        Assert.Contains("remote/handler not found! remote/handler name: matchRemote.endMatch", early.Message);
        Assert.Equal("twin_fords", (await Call(game, "m.1", "twin_fords")).Msg);
        Assert.Equal("", (await Call(game, "m.1", "quiet")).Msg);
        // The caller gets the text of the inner exception, not the outer "no".
        Assert.Equal("RPC call failed: (QND-500: where was that?)", (await Assert.ThrowsAsync<QuendaException>(() => Call(game, "m.1"))).Message);
        await Assert.ThrowsAsync<QuendaRouteNotFoundException>(() => Call(game, "nobody", "twin_fords"));
        Assert.Throws<QuendaException>(() => metagame.RegisterRemote<EndMatchRequest, SimpleResponse>("matchRemote.endMatch", static _ => null!));
        await game.Terminate();
        // ThrowsAsync requires the exact type, so a call from a member that has left may not fail
        // with the more specific QuendaRouteNotFoundException.
        await Assert.ThrowsAsync<QuendaException>(() => Call(game, "m.1", "twin_fords"));
    }

    [Theory]
    [InlineData(false)]
    [OverNetwork]
    public async Task Service_discovery_survives_failing_listeners_and_invalid_entries(bool overNetwork)
    {
        _overNetwork = overNetwork;
        var listener = new Listener { ThrowsFor = "first" };
        await Join("m", "metagame", listener);
        if (overNetwork)
        {
            using var etcd = new EtcdClient(_services.Running!.EtcdUrl);
            // The entries are broken JSON or JSON without server data, written while "m" is
            // already watching. None may cause an event, because "+first" is expected as the first
            // one.
            foreach (var entry in (string[])["{}", "null", "[]", "{"])
                await etcd.Put($"{_prefix}servers/game/{Uri.EscapeDataString(entry)}", entry, lease: 0, default);
        }
        await Join("first", "game", new Listener());
        await Join("second", "game", new Listener());

        Assert.Equal("+first", await listener.Next());
        Assert.Equal("+second", await listener.Next());
    }

    [Theory]
    [OverNetwork]
    public async Task Server_responds_to_running_calls_before_leaving_the_cluster(bool overNetwork)
    {
        _overNetwork = overNetwork;
        var metagame = await Join("m", "metagame", new Listener());
        var game = await Join("g", "game", new Listener());
        // The handler sets taken once it is running, then waits for finish, so the test can start
        // the departure in the middle of a call.
        var (taken, finish) = (new TaskCompletionSource(), new TaskCompletionSource());
        metagame.RegisterRemote<EndMatchRequest, SimpleResponse>("matchRemote.endMatch", async _ =>
        {
            taken.SetResult();
            await finish.Task;
            return new SimpleResponse { Msg = "noted" };
        });
        var call = Call(game, "m");
        await taken.Task;
        // Not awaited yet: the handler ends only after finish is set, so waiting here for a server
        // that waits for its calls would deadlock.
        var leaving = metagame.Terminate();
        finish.SetResult();

        Assert.Equal("noted", (await call).Msg);
        await leaving;
    }

    [Theory]
    [OverNetwork]
    public async Task Service_discovery_still_works_after_etcd_restarts(bool overNetwork)
    {
        _overNetwork = overNetwork;
        var listener = new Listener();
        await Join("m", "metagame", listener);
        await Join("old", "game", new Listener());
        // Reading this event before the restart matters. The next one must be "+new", so "old" may
        // be neither announced again nor reported as gone.
        Assert.Equal("+old", await listener.Next());
        _services.Running!.RestartEtcd();
        var game = await Join("new", "game", new Listener());
        Assert.Equal("+new", await listener.Next());
        await game.Terminate();

        Assert.Equal("-new", await listener.Next());
    }

    [Theory]
    [OverNetwork]
    public async Task Remote_call_is_never_sent_after_it_has_timed_out(bool overNetwork)
    {
        _overNetwork = overNetwork;
        var metagame = await Join("m", "metagame", new Listener());
        // The game server must join last, because _newest is then the connection of the caller,
        // which is watched below.
        var game = await Join("g", "game", new Listener());
        var received = new List<string>();
        metagame.RegisterRemote<EndMatchRequest, SimpleResponse>("matchRemote.endMatch", request =>
        {
            received.Add(request.Map);
            return Task.FromResult(new SimpleResponse());
        });
        await _services.Running!.RunWithoutNats(async () =>
        {
            // Waits until the client has noticed the outage, so that the call really starts
            // without a connection.
            Poll.Until(() => !_newest!.IsConnected);
            using var deadline = new CancellationTokenSource(100);
            await Assert.ThrowsAsync<QuendaTimeoutException>(() => Call(game, "m", "early", deadline.Token));
        });
        // Calls may fail until both sides are connected again, so failures are ignored and the
        // call is repeated. If "early" had been kept for later sending, it would arrive before
        // "late".
        while (received.Count == 0)
            await Record.ExceptionAsync(() => Call(game, "m", "late"));

        Assert.Equal("late", received[0]);
    }

    [Fact]
    public async Task Joining_a_cluster_fails_if_the_address_is_invalid()
    {
        var cluster = new QuendaCluster(new NatsCluster(new NatsConfig("nats://["), new SDConfig("", "", [])));

        await Assert.ThrowsAsync<QuendaException>(() => cluster.Initialize(new NQuenda.Server("g", "game", "{}", "here"), static (_, _) => { }));
        // A cluster that failed to initialize reports calls with an exception too, instead of
        // waiting for a response.
        await Assert.ThrowsAsync<QuendaException>(() => Call(cluster, "m"));
    }

    private static Task<SimpleResponse> Call(QuendaCluster from, string server, string map = "", CancellationToken token = default) =>
        from.Rpc<SimpleResponse>(server, EndMatch, new EndMatchRequest { Map = map }, token);

    /// <summary>
    /// Adds a member that watches only the opposite server type. It is recorded after Initialize
    /// succeeds, so DisposeAsync never sees one that failed to join.
    /// </summary>
    private async Task<QuendaCluster> Join(string id, string type, Listener listener)
    {
        var others = type == "game" ? "metagame" : "game";
        _newest = _overNetwork
            ? new NatsCluster(new NatsConfig(_services.Running!.NatsUrl), new SDConfig(_services.Running.EtcdUrl, _prefix, [others])
            {
                RetryDelayMilliseconds = 50,
            })
            : null;
        var member = new QuendaCluster(_newest ?? _local.CreateMember(others));
        await member.Initialize(new NQuenda.Server(id, type, "{}", "here"), listener.OnServer);
        _members.Add(member);
        return member;
    }

    /// <summary>The NATS and etcd servers, for all tests that need them.</summary>
    public sealed class Services : IDisposable
    {
        /// <summary>
        /// Null if the servers are not installed, so the cases in one process still run. Network
        /// cases may use it with "!" because they are skipped then.
        /// </summary>
        internal ClusterServices? Running { get; } = ClusterServices.Installed ? new ClusterServices() : null;

        public void Dispose() => Running?.Dispose();
    }

    /// <summary>Runs a test over the network if NATS and etcd are installed.</summary>
    private sealed class OverNetworkAttribute : DataAttribute
    {
        public OverNetworkAttribute()
        {
            // Skip applies to the row from this attribute only, not to the InlineData row beside
            // it.
            if (!ClusterServices.Installed)
                Skip = "nats-server and etcd are not installed here.";
        }

        public override IEnumerable<object[]> GetData(MethodInfo testMethod) => [[true]];
    }

    private sealed class Listener
    {
        private readonly BlockingCollection<string> _received = [];

        public string? ThrowsFor { get; init; }

        public void OnServer(ServiceDiscoveryAction action, NQuenda.Server server)
        {
            // The event is recorded before the exception, so a test can still see the event that
            // made the listener fail.
            _received.Add($"{(action == ServiceDiscoveryAction.ServerAdded ? '+' : '-')}{server.Id}");
            if (server.Id == ThrowsFor)
                throw new InvalidOperationException("no");
        }

        /// <summary>
        /// Gives up after 10 seconds with "nothing", so a missing event fails the comparison
        /// instead of blocking the test forever.
        /// </summary>
        public Task<string> Next() => Task.Run(() => _received.TryTake(out var news, 10_000) ? news : "nothing");
    }
}
