using System.Reflection;
using Google.Protobuf;
using Newtonsoft.Json.Linq;
using NQuenda.Protos;
using Orvalis.Platform.Metagame;
using Orvalis.Platform.Metagame.Configuration;
using Orvalis.Platform.Metagame.Hooks;
using Orvalis.Platform.Persistence;
using Protos.V1;
using Quenda;
using Taloran.Protocol.Tests.Quenda;
using Taloran.Shared.Protos;

namespace Orvalis.Platform.Tests;

public sealed class MetagameTests : IDisposable
{
    private readonly TestWorld _world = new TestWorld().WithAccounts();
    private readonly TestServer _server = new();
    private readonly List<string> _events = [];
    private readonly Dictionary<string, string> _handshake = [];

    public void Dispose()
    {
        _world.Dispose();
        _server.Dispose();
    }

    [Fact]
    public void Server_errors_with_the_same_metadata_in_any_order_are_equal()
    {
        static MetagameServerError Error(params (string Key, string Value)[] metadata) =>
            new("404", "Gone", metadata.ToDictionary(static entry => entry.Key, static entry => entry.Value));

        Assert.Equal(Error(("a", "1"), ("b", "2")), Error(("b", "2"), ("a", "1")));
        Assert.NotEqual(Error(("a", "1")), Error(("a", "1"), ("b", "2")));
        Assert.NotEqual(Error(("a", "1")), Error(("b", "1")));
        Assert.NotEqual(Error(("a", "1")), Error(("a", "2")));
    }

    [Fact]
    public void Queued_requests_wait_for_each_other_but_direct_requests_do_not()
    {
        var connection = Build();
        var first = Queue(connection, "first");
        var second = Queue(connection, "second");
        connection.Subscribe<SimpleResponse>("news", news => _events.Add(news.Msg));
        using var peer = Connect(connection);

        var options = JObject.Parse(peer.Hello!.Options);
        Assert.Equal(("blue", "token", 36), ((string?)options["stack"], (string?)options["securityToken"], ((string)options["accountID"]!).Length));
        var firstRequest = peer.Receive().Msg;
        Assert.Equal("first", firstRequest.Route);
        // Requests outside the queue do not wait for it.
        var parallel = _world.Start(() => connection.Request<Plain>("beside", new Plain("Anna")));
        var parallelRequest = peer.Receive().Msg;
        Assert.Equal(("beside", "{\"player_name\":\"Anna\"}"), (parallelRequest.Route, parallelRequest.Data.ToStringUtf8()));
        peer.Respond(parallelRequest, parallelRequest.Data);
        foreach (var nonsense in new[] { "{", "null", "{}", "" })
        {
            var garbled = _world.Start(() => connection.Request<Plain>("beside", new Plain("")));
            peer.Respond(peer.Receive().Msg, ByteString.CopyFromUtf8(nonsense));
            Assert.Equal("The response could not be read.", _world.Await(() => garbled).Exception?.Message);
        }
        peer.Push("news", new SimpleResponse { Msg = "hello" });
        peer.Respond(firstRequest, new SimpleResponse { Msg = "one" }.ToByteString());
        _world.WaitUntil(() => first.Response.IsCompleted);
        peer.Respond(peer.Receive().Msg, new SimpleResponse { Msg = "two" }.ToByteString());

        Assert.Equal("two", _world.Await(() => second.Response).Value.Msg);
        Assert.Equal("one", _world.Await(() => first.Response).Value.Msg);
        Assert.Equal(new Plain("Anna"), _world.Await(() => parallel).Value);
        Assert.Equal(["connected", "hello"], _events);
        Assert.Equal([1, 2], [first.Metadata.Identifier, second.Metadata.Identifier]);
        Assert.DoesNotContain(_world.LogEntries, static entry => entry.Text.Contains("token\""));
    }

    [Fact]
    public void Failed_queued_request_ends_the_connection_unless_it_is_optional()
    {
        var connection = Build();
        using var peer = Connect(connection);
        var optional = Queue(connection, "optional", new QueuedRequestOptions(ShouldHandleError: false));
        var needed = Queue(connection, "needed");
        var late = Queue(connection, "late");

        peer.Reject(peer.Receive().Msg, "TVR-503");
        Assert.Equal("TVR-503", Assert.IsType<MetagameServerError>(_world.Await(() => optional.Response).Exception).Code);
        peer.Reject(peer.Receive().Msg, "TVR-503", "closed");
        Assert.Equal("closed", _world.Await(() => needed.Response).Exception!.Message);

        _world.WaitUntil(() => _events.Contains("lost"));
        Assert.True(late.Response.IsCanceled);
        Assert.False(connection.IsConnected);
    }

    [Fact]
    public void Failed_request_with_an_error_handler_blocks_the_queue_until_cancelled()
    {
        var connection = Build(client: static _ => new MockMetagameClientBuilder().MockRoute("known", static _ => new SimpleResponse { Msg = "yes" }).Build());
        var failures = new Failures();
        connection.QueueServerErrorHandler = failures;
        Assert.True(_world.Await(() => connection.Connect()).IsSuccessful);
        var failed = Queue(connection, "unknown");
        var next = Queue(connection, "known");
        Assert.False(_world.Await(() => failed.Response).IsSuccessful);
        Assert.False(next.Response.IsCompleted);

        _world.Run(() => connection.CancelQueuedRequest(Assert.Single(failures).Identifier));

        Assert.Equal("yes", _world.Await(() => next.Response).Value.Msg);
    }

    [Fact]
    public void Request_that_cannot_be_created_does_not_block_the_queue()
    {
        var connection = Build();
        var broken = connection.QueueRequest<SimpleResponse>("broken", static () => throw new InvalidOperationException("There is no deck."));
        var unwritable = connection.QueueRequest<SimpleResponse>("unwritable", static () => new SelfReference());
        var parallel = _world.Start(() => connection.Request<SimpleResponse>("unwritable", new SelfReference()));
        Queue(connection, "next");

        using var peer = Connect(connection);

        Assert.Equal("next", peer.Receive().Msg.Route);
        Assert.Equal("There is no deck.", broken.Response.Exception?.InnerException?.Message);
        Assert.True(unwritable.Response.IsFaulted && parallel.IsFaulted);
    }

    [Fact]
    public void Disconnecting_and_reconnecting_in_one_frame_cancels_only_earlier_requests()
    {
        var connection = Build();
        using var former = Connect(connection);
        var asked = Queue(connection, "asked");
        var follower = Queue(connection, "follower");
        Assert.Equal("asked", former.Receive().Msg.Route);

        var (again, next) = _world.Start(() =>
        {
            connection.Disconnect();
            return (connection.Connect(), connection.QueueRequest<SimpleResponse>("next", static () => new SimpleResponse()));
        });
        using var peer = Accept(new Welcome { Serializer = "protobuf", BeatSeconds = 10 });

        Assert.True(_world.Await(() => again).IsSuccessful);
        peer.Respond(peer.Receive().Msg, new SimpleResponse { Msg = "yes" }.ToByteString());
        Assert.Equal("yes", _world.Await(() => next.Response).Value.Msg);
        Assert.False(_world.Await(() => asked.Response).IsSuccessful);
        Assert.True(follower.Response.IsCanceled);
        Assert.Equal(["connected", "connected"], _events);
    }

    [Fact]
    public void Cancelled_requests_do_not_hold_up_the_queue_after_reconnecting()
    {
        var connection = Build();
        using (Connect(connection))
        {
        }
        _world.WaitUntil(() => _events.Contains("lost"));
        var dropped = Queue(connection, "dropped");
        var queued = Queue(connection, "queued");
        _world.Run(() => connection.CancelQueuedRequest(dropped.Metadata.Identifier));
        var cancelled = Queue(connection, "cancelled");
        var last = Queue(connection, "last");
        _world.Run(() => connection.CancelQueuedRequest(cancelled.Metadata.Identifier));

        using var peer = Connect(connection);
        var first = peer.Receive().Msg;
        Assert.Equal("queued", first.Route);
        // After a pending request is cancelled, the next one is sent immediately.
        _world.Run(() => connection.CancelQueuedRequest(queued.Metadata.Identifier));
        var second = peer.Receive().Msg;
        peer.Respond(first, ByteString.Empty);
        peer.Respond(second, ByteString.Empty);

        Assert.Equal("last", second.Route);
        Assert.True(_world.Await(() => last.Response).IsSuccessful);
        Assert.True(cancelled.Response.IsCanceled && queued.Response.IsCanceled);
        _world.Run(() => connection.Disconnect());
        _world.Run(() => connection.Disconnect(isForceful: true));
        Assert.Equal(["connected", "lost", "connected"], _events);
    }

    [Fact]
    public void Lost_connection_is_restored_automatically_unless_a_request_is_pending()
    {
        var connection = Build(reconnects: true);
        Connect(connection).Dispose();
        PassReconnectDelay();
        using (var peer = Accept(new Welcome { Serializer = "protobuf", BeatSeconds = 10 }))
        {
            _world.WaitUntil(() => _events.Count == 2);
            Queue(connection, "asked");
            Assert.Equal("asked", peer.Receive().Msg.Route);
        }

        _world.WaitUntil(() => _events.Count == 3);
        Assert.Equal(["connected", "connected", "lost"], _events);
        using var last = Connect(connection);
    }

    [Fact]
    public void Connecting_during_an_automatic_reconnect_sends_the_latest_handshake_data()
    {
        var connection = Build(reconnects: true);
        Connect(connection).Dispose();
        _world.WaitUntil(() => !connection.IsConnected);

        _handshake["guild"] = "oaks";
        using var peer = Connect(connection);

        Assert.Equal("oaks", (string?)JObject.Parse(peer.Hello!.Options)["guild"]);
    }

    [Fact]
    public void Disconnecting_cancels_an_attempt_to_connect()
    {
        var connection = Build(reconnects: true);
        var connecting = _world.Start(() => connection.Connect());
        // This server never responds.
        using var silentPeer = _world.Await(() => Task.Run(_server.AcceptSecure));

        _world.Run(() => connection.Disconnect());

        Assert.False(_world.Await(() => connecting).IsSuccessful);
        Assert.False(connection.IsConnected);
        using var peer = Connect(connection);
    }

    [Fact]
    public void Calling_Connect_in_the_disconnect_handler_connects_again()
    {
        var connection = Build();
        var connecting = _world.Start(() => connection.Connect());
        using var silentPeer = _world.Await(() => Task.Run(_server.AcceptSecure));
        Task<Result>? again = null;
        connection.OnDisconnected += _ => again = connection.Connect();

        _world.Run(() => connection.Disconnect(isForceful: true));
        using var peer = Accept(new Welcome { Serializer = "protobuf", BeatSeconds = 10 });

        Assert.False(_world.Await(() => connecting).IsSuccessful);
        Assert.True(_world.Await(() => again!).IsSuccessful);
    }

    [Fact]
    public void Late_events_from_the_previous_connection_are_ignored()
    {
        var (platform, connection) = ((OrvalisPlatform)_world.Build(), DispatchProxy.Create<IQuendaClient, ScriptedClient>());
        var (events, script) = (new MetagameClientStatusEventHandler(), (ScriptedClient)connection);
        events.OnConnectedEvent += _ => _events.Add("connected");
        events.OnDisconnectedEvent += (_, _) => _events.Add("lost");
        events.OnFailedToConnectEvent += (_, error) => _events.Add(error!.Description);
        var duration = platform.Telemetry.Metrics.CreateHistogram("duration", "", "ms");
        using var client = new MetagameClient(
            connection,
            new MetagameConnectionOptions(),
            platform.DeviceInfo,
            platform.Identification,
            platform.Logger,
            duration,
            _world.Clock);
        client.StatusHandler = events;

        client.Connect();
        script.State = QuendaClientState.Connecting;
        script.RaiseState(QuendaNetWorkState.Connected, null);
        // By now, the next attempt to connect has failed.
        script.State = QuendaClientState.Inited;
        script.RaiseState(QuendaNetWorkState.Disconnected, null);
        script.RaiseState(QuendaNetWorkState.FailToConnect, new NetworkError("", "no way"));

        Assert.Equal(["no way"], _events);
    }

    [Fact]
    public void Pending_and_later_requests_fail_when_the_platform_is_disposed()
    {
        var connection = Build(reconnects: true);
        using var peer = Connect(connection);
        var asked = Queue(connection, "asked");
        var late = Queue(connection, "late");
        Assert.Equal("asked", peer.Receive().Msg.Route);

        _world.Run(OrvalisPlatform.Shared(_world.Host)!.Dispose);

        Assert.Equal("quenda exited", _world.Await(() => asked.Response).Exception!.Message);
        Assert.True(late.Response.IsCanceled);
        // Later requests fail in the same way.
        Assert.Equal("quenda exited", _world.Await(() => connection.Request<SimpleResponse>("beside", new SimpleResponse())).Exception!.Message);
        Assert.Equal("quenda exited", _world.Await(() => Queue(connection, "queued").Response).Exception!.Message);
        Assert.Equal("Connection was canceled.", _world.Await(() => connection.Connect()).Exception!.Message);
    }

    [Fact]
    public void Connection_failure_is_reported_once_after_all_retries()
    {
        var connection = Build(retries: 2);
        var connecting = _world.Start(() => connection.Connect());
        for (var attempt = 0; attempt < 3; attempt++)
            Accept(new Welcome { Code = "FULL", Msg = $"no place {attempt}" }).Dispose();

        var error = Assert.IsType<MetagameConnectionError>(_world.Await(() => connecting).Exception);
        Assert.Equal(("FULL", "no place 2"), (error.Code, error.Message));
        Assert.Equal(["no place 2"], _events);
    }

    [Fact]
    public void Connecting_fails_until_the_player_can_sign_in()
    {
        _world.Respond("/accounts", static _ => TestWorld.ErrorResponse(401));
        var connection = Build();

        var result = _world.Await(() => connection.Connect());

        Assert.Equal("Could not connect to Metagame server because authentication failed.", result.Exception!.Message);
        Assert.Equal([result.Exception.Message], _events);
        _world.WithAccounts();
        using var token = new CancellationTokenSource();
        var connecting = _world.Start(() => connection.Connect(token.Token));
        using var peer = Accept(new Welcome { Serializer = "protobuf", BeatSeconds = 10 });
        Assert.True(_world.Await(() => connecting).IsSuccessful);
    }

    [Fact]
    public void Configuration_requests_contain_the_hash_of_the_cached_version()
    {
        const string Cards = "{\"count\": 3}";
        GetConfigsArgs? received = null;
        var response = new GetConfigsResponse { UpdatedConfigs = { Document("cards", Cards), Document("../stranger", "{}"), Document("other", "{}") } };
        var connection = Build(client: _ => new MockMetagameClientBuilder().MockRoute("metagame.configurationHandler.getConfigs", request =>
        {
            received = (GetConfigsArgs)request;
            return response;
        }).Build());
        _ = _world.Start(() => connection.Connect());
        _world.WaitUntil(() => connection.IsConnected);
        var folder = Path.Combine(_world.Folder, "documents", "metagame");
        var sync = new MetagameConfigurationClient(
            connection,
            new FilePersistency(folder),
            [new ConfigInfo("cards", typeof(Cards)), new ConfigInfo("chests", typeof(Plain))],
            new HookPool(new HookJSONSerializer(), [new Hook(new Listener(_events), nameof(Listener.TakeDocuments))]),
            OrvalisPlatform.Shared(_world.Host)!.Logger);

        Assert.Equal(["h", "h", "h"], _world.Await(() => sync.GetConfigs("anna", "token")).Value);
        Assert.All(received!.Configs, static config => Assert.Empty(config.Hash));
        response = new GetConfigsResponse();
        _world.Await(() => sync.GetConfigs("anna", "token"));

        Assert.Equal(Convert.ToHexStringLower(System.Security.Cryptography.SHA1.HashData(System.Text.Encoding.UTF8.GetBytes(Cards))), received.Configs[0].Hash);
        Assert.Equal(["connected", "3 cards and no chests", "3 cards and no chests"], _events);
        Assert.Equal(
            ["cards", "other"],
            Directory.GetFiles(_world.Folder, "*", SearchOption.AllDirectories)
                .Where(static file => file.Contains("documents")).Select(Path.GetFileName).Order());
    }

    [Fact]
    public void Null_client_is_neither_connected_nor_disconnected()
    {
        using var _ = _world.Host.Enter();
        IMetagameClient nullClient = new NullMetagameClient();
        var mockClient = new MockMetagameClientBuilder { FallbackClient = nullClient }.Build();
        foreach (var client in new[] { nullClient, mockClient, new MetagameClientThrottle(nullClient, 0, 0) })
            Assert.False(client.IsConnected || client.IsDisconnected);
    }

    [Fact]
    public void Throttled_responses_arrive_in_separate_frames()
    {
        var connection = Build(client: static _ => new MetagameClientThrottle(
            new MockMetagameClientBuilder().MockRoute("a", static ask => (SimpleResponse)ask).Build(),
            0,
            0));
        _ = _world.Start(() => connection.Connect());
        _world.WaitUntil(() => connection.IsConnected);
        var responses = Enumerable.Range(0, 3).Select(i => _world.Start(() => connection.Request<SimpleResponse>("a", new SimpleResponse()))).ToList();

        var arrived = new List<int>();
        for (var frame = 0; frame < 8; frame++)
        {
            arrived.Add(responses.Count(static response => response.IsCompleted));
            _world.Host.Advance(0.01);
        }

        Assert.Equal([0, 1, 2, 3], arrived.Distinct());
    }

    private static Config Document(string name, string json) => new() { Name = name, Hash = "h", Data = ByteString.CopyFromUtf8(json) };

    private (QueuedRequestMetadata Metadata, Task<Result<SimpleResponse>> Response) Queue(
        IMetagameConnection connection,
        string route,
        QueuedRequestOptions? options = null) =>
        _world.Start(() => connection.QueueRequest<SimpleResponse>(route, static () => new SimpleResponse(), options));

    private IMetagameConnection Build(int retries = 0, bool reconnects = false, Func<IMetagameClient, IMetagameClient>? client = null)
    {
        var connection = _world.Build(builder => builder.WithMetagameConnection("localhost", _server.Port, "blue", new MetagameConnectionOptions
        {
            CertificateName = _server.AuthorityFile,
            IsAutomaticReconnectionEnabled = reconnects,
            ConnectionRetries = retries,
            ConnectionTimeoutInSeconds = 20,
            HandshakeParameters = _handshake,
            RemoveCanceledQueuedRequests = true,
            Client = client,
        })).MetagameConnection!;
        connection.OnConnected += () => _events.Add("connected");
        connection.OnDisconnected += _ => _events.Add("lost");
        connection.OnFailedToConnect += error => _events.Add(error.Message);
        return connection;
    }

    private TestConnection Connect(IMetagameConnection connection)
    {
        var connecting = _world.Start(() => connection.Connect());
        var peer = Accept(new Welcome { Serializer = "protobuf", BeatSeconds = 10 });
        Assert.True(_world.Await(() => connecting).IsSuccessful);
        return peer;
    }

    /// <summary>Advances the clock by the time that the client waits before it reconnects.</summary>
    private void PassReconnectDelay()
    {
        var pause = TimeSpan.FromSeconds(1);
        _world.WaitUntil(() => _world.Clock.HasTimer(pause));
        _world.Clock.Advance(pause);
    }

    /// <summary>Accepts the next attempt to connect while the game continues to run.</summary>
    private TestConnection Accept(Welcome welcome)
    {
        var accepting = Task.Run(() => _server.Accept(welcome));
        _world.WaitUntil(() => accepting.IsCompleted);
        return accepting.Result;
    }

    public sealed record Plain(string PlayerName);

    public sealed record Cards(int Count);

    /// <summary>A client whose state the test controls.</summary>
    public class ScriptedClient : DispatchProxy
    {
        public QuendaClientState State { get; set; }

        public Action<QuendaNetWorkState, NetworkError?> RaiseState { get; private set; } = null!;

        protected override object? Invoke(MethodInfo? targetMethod, object?[]? args)
        {
            if (targetMethod!.Name == $"add_{nameof(IQuendaClient.NetWorkStateChangedEvent)}")
                RaiseState = (Action<QuendaNetWorkState, NetworkError?>)args![0]!;
            return targetMethod.Name == $"get_{nameof(IQuendaClient.State)}" ? State : null;
        }
    }

    /// <summary>Contains itself so that it cannot be serialised.</summary>
    private sealed class SelfReference
    {
        public SelfReference Itself => this;
    }

    private sealed class Failures : List<QueuedRequestMetadata>, IMetagameConnectionQueueServerErrorHandler
    {
        public void HandleQueuedRequestFailure(QueuedRequestMetadata request, MetagameServerError error) => Add(request);
    }

    private sealed class Listener(List<string> received)
    {
        public void TakeDocuments(Cards cards, Plain? chests) => received.Add($"{cards.Count} cards and {chests?.PlayerName ?? "no"} chests");
    }
}
