using System.Net.Sockets;
using Engine;
using Engine.Tests;
using Google.Protobuf;
using Logging;
using Newtonsoft.Json;
using NQuenda.Protos;
using Quenda;
using Taloran.Shared.Protos;
using Error = Protos.Error;
using JsonSerializer = Quenda.JsonSerializer;

namespace Taloran.Protocol.Tests.Quenda;

/// <summary>Tests a client with a server over a real, encrypted connection.</summary>
public sealed class QuendaClientTests : IDisposable
{
    private readonly EngineHost _host = new(new HostSettings { Log = new Log(null) });
    private readonly TestClock _time = new();
    private readonly TestServer _server = new();
    private readonly List<string> _events = [];
    private QuendaClient _client = null!;

    public void Dispose()
    {
        _client?.Dispose();
        _server.Dispose();
        _host.Dispose();
    }

    [Theory]
    [InlineData("protobuf")]
    [InlineData("json")]
    public void Out_of_order_responses_reach_the_right_requests_in_both_data_formats(string serializer)
    {
        using var connection = Connect(new Welcome { Serializer = serializer, BeatSeconds = 10 });
        var format = serializer == "json" ? ProtobufSerializer.SerializationFormat.Json : ProtobufSerializer.SerializationFormat.Protobuf;
        ByteString Encode(IMessage message) => ByteString.CopyFrom(new ProtobufSerializer(format).Encode(message));

        SendPurchase("first");
        SendPurchase("second");
        var (first, second) = (connection.Receive().Msg, connection.Receive().Msg);
        connection.Respond(second, Encode(new SimpleResponse { Msg = "two" }));
        connection.Send(new Frame
        {
            Kind = Kind.Failure,
            Msg = new Msg
            {
                Id = first.Id,
                Data = Encode(new Error { Code = "TVR-503", Msg = "closed", Metadata = { ["until"] = "noon" } }),
            },
        });
        WaitForEvents(2);

        Assert.Equal((1u, 2u), (first.Id, second.Id));
        Assert.Equal(Encode(new PurchaseRequest { ProductId = "first" }), first.Data);
        Assert.Equal(["second: two", "first: TVR-503 closed noon"], _events);
    }

    [Theory]
    [InlineData("protobuf")]
    [InlineData("json")]
    public void Missing_fields_in_an_error_response_are_read_as_empty(string serializer)
    {
        using var connection = Connect(new Welcome { Serializer = serializer, BeatSeconds = 10 });
        var received = default(QuendaError);
        _client.Request<SimpleResponse>("ask", new PurchaseRequest(), static _ => { }, error => received = error);
        var body = serializer == "json" ? ByteString.CopyFromUtf8("""{"code":"TVR-503"}""") : new Error { Code = "TVR-503" }.ToByteString();
        connection.Send(new Frame { Kind = Kind.Failure, Msg = new Msg { Id = connection.Receive().Msg.Id, Data = body } });
        Wait(() => received != null);

        Assert.Equal(("TVR-503", "", 0), (received!.Code, received.Msg, received.Metadata?.Count));
    }

    [Theory]
    [InlineData("{")]
    [InlineData("null")]
    [InlineData("""{"when":"\/Date(9999999999999999)\/"}""")]
    public void Invalid_response_causes_exactly_one_error(string invalidBody)
    {
        using var connection = Connect(new Welcome { Serializer = "json", BeatSeconds = 10 });
        void SendRequest<T>(Kind kind)
        {
            _client.Request<T>("ask", "", _ => _events.Add("understood"), error => _events.Add(error.Code));
            connection.Send(new Frame { Kind = kind, Msg = new Msg { Id = connection.Receive().Msg.Id, Data = ByteString.CopyFromUtf8(invalidBody) } });
        }

        SendRequest<SimpleResponse>(Kind.Message);
        SendRequest<Named>(Kind.Message);
        SendRequest<SimpleResponse>(Kind.Failure);
        SendRequest<string>(Kind.Message);
        Wait(() => _events.Contains("understood"));

        Assert.Equal([QuendaError.QuendaInternalError, QuendaError.QuendaInternalError, "QcRcServerError", "understood"], _events);
    }

    [Fact]
    public void Pushed_messages_reach_all_listeners_of_their_route()
    {
        using var connection = Connect();
        _client.OnRoute<SimpleResponse>("news", news => _events.Add($"a {news.Msg}"));
        _client.OnRoute<SimpleResponse>("news", news => _events.Add($"b {news.Msg}"));
        _client.OnRoute<string>("text", _events.Add);
        _client.OnRoute<SimpleResponse>("rumours", _ => _events.Add("rumour"));
        _client.OffRoute("rumours");

        connection.Push("rumours", new SimpleResponse());
        connection.Push("news", new SimpleResponse { Msg = "1" });
        connection.Send(new Frame { Kind = Kind.Message, Msg = new Msg { Type = MsgType.MsgPush, Route = "text", Data = ByteString.CopyFromUtf8("plain") } });
        WaitForEvents(3);

        Assert.Equal(["a 1", "b 1", "plain"], _events);
    }

    [Fact]
    public void Retried_request_contains_the_id_of_the_request_that_timed_out()
    {
        using var connection = Connect();
        var message = new PurchaseRequest { ProductId = "chest" };
        SendPurchase(message, timeout: 5);
        var first = connection.Receive().Msg;
        _time.Advance(TimeSpan.FromSeconds(5));
        WaitForEvents(1);
        // A new message is not a retry, even if its contents are the same.
        SendPurchase("chest");
        SendPurchase(message);
        var (other, again) = (connection.Receive().Msg, connection.Receive().Msg);
        connection.Respond(first, ByteString.Empty);
        connection.Respond(again, new SimpleResponse { Msg = "late" }.ToByteString());
        WaitForEvents(2);

        Assert.Equal(["chest: QcRcTimeout Internal Quenda error ", "chest: late"], _events);
        Assert.Equal((0ul, first.Id), (other.Repeats, again.Repeats));
    }

    [Fact]
    public void Message_on_another_route_or_a_repeated_string_is_not_a_retry()
    {
        using var connection = Connect();
        var message = new PurchaseRequest { ProductId = "chest" };
        ulong SendRequest(string route, object content)
        {
            _client.Request<object>(route, content, static _ => { }, _ => _events.Add("lost"), 5);
            return connection.Receive().Msg.Repeats;
        }

        SendRequest("buy", message);
        SendRequest("buy", "chest");
        _time.Advance(TimeSpan.FromSeconds(5));
        WaitForEvents(2);

        Assert.Equal((0ul, 0ul), (SendRequest("sell", message), SendRequest("buy", "chest")));
    }

    [Fact]
    public void Request_does_not_count_as_a_retry_after_an_error_response()
    {
        using var connection = Connect();
        var message = new PurchaseRequest { ProductId = "chest" };
        SendPurchase(message, timeout: 5);
        connection.Receive();
        _time.Advance(TimeSpan.FromSeconds(5));
        WaitForEvents(1);
        SendPurchase(message);
        var again = connection.Receive().Msg;
        connection.Send(new Frame
        {
            Kind = Kind.Failure,
            Msg = new Msg { Id = again.Id, Data = new Error { Code = "TVR-503", Metadata = { ["until"] = "noon" } }.ToByteString() },
        });
        WaitForEvents(2);
        SendPurchase(message);

        Assert.Equal((1ul, 0ul), (again.Repeats, connection.Receive().Msg.Repeats));
    }

    [Fact]
    public void Only_the_strict_JSON_serialiser_rejects_unknown_properties()
    {
        var data = """{ "Name": "a", "Size": 1 }"""u8.ToArray();

        Assert.Equal("a", new SerializerFactory().CreateJsonSerializer().Decode<Named>(data).Name);
        Assert.Throws<JsonSerializationException>(() => new JsonSerializer().Decode<Named>(data));
    }

    [Fact]
    public void Pending_requests_fail_before_the_lost_connection_is_reported()
    {
        var connection = Connect();
        SendPurchase("one");
        SendPurchase("two");
        connection.Receive();
        connection.Dispose();
        WaitForEvents(3);

        Assert.Equal(["one: QcRcReset Internal Quenda error ", "two: QcRcReset Internal Quenda error ", "Disconnected Inited"], _events);
        SendPurchase("three");
        Assert.Equal("three: QcRcInvalidState Failed to send request ", _events[^1]);
        _events.Clear();
        using var next = Connect();
    }

    [Fact]
    public void Kicked_client_is_notified_and_does_not_reconnect()
    {
        using var connection = Connect(reconnects: true);
        connection.Send(new Frame { Kind = Kind.Kick });
        WaitForEvents(2);

        Assert.Equal(["Kicked Inited", "Disconnected Inited"], _events);
    }

    [Fact]
    public void Client_reconnects_when_the_server_is_silent_for_too_long()
    {
        using var connection = Connect(reconnects: true);
        // Once the client has measured a round-trip time, its heartbeat timer is running.
        connection.Send(new Frame { Kind = Kind.Beat, Stamp = (ulong)(_time.GetTimestamp() - _time.TimestampFrequency / 100) });
        Wait(() => _client.Quality == 10);
        _time.Advance(TimeSpan.FromSeconds(10));
        var beat = connection.Receive();
        _time.Advance(TimeSpan.FromMilliseconds(120));
        connection.Send(beat);
        Wait(() => _client.Quality == 120);
        _time.Advance(TimeSpan.FromSeconds(40));
        WaitForEvents(1);
        Assert.Equal("Disconnected Connecting", _events[0]);
        var pause = TimeSpan.FromSeconds(1);
        Wait(() => _time.HasTimer(pause));
        _time.Advance(pause);
        using var again = _server.Accept();
        WaitForEvents(2);

        Assert.Equal("Connected Connected", _events[1]);
    }

    [Fact]
    public void Client_can_connect_again_while_it_is_disconnecting()
    {
        using var connection = Connect();
        _client.Disconnect();
        Assert.Equal(QuendaClientState.Disconnecting, _client.State);
        _client.Connect("localhost", _server.Port);
        Assert.Equal(Kind.Bye, connection.Receive().Kind);
        using var next = _server.Accept();
        WaitForEvents(2);

        Assert.Equal(QuendaClientState.Connected, _client.State);
        Assert.Equal(["Connected", "Disconnected"], _events.Select(static change => change.Split(' ')[0]).Order());
    }

    [Fact]
    public void Client_rejects_untrusted_servers()
    {
        using var otherServer = new TestServer();
        using var neighbour = new TestServer("elsewhere", hasIntermediate: true);
        foreach (var (server, authority) in new[] { (otherServer, _server.AuthorityFile), (neighbour, neighbour.AuthorityFile), (otherServer, "no such file") })
        {
            Create(false, authority);
            _client.Connect("localhost", server.Port, """{ "token": "secret" }""");
            var accepting = Task.Run(() => Record.Exception(() => server.AcceptSecure().ReadByte()));
            WaitForEvents(1);
            Assert.Equal("FailToConnect Inited", _events[0]);
            _events.Clear();
        }
    }

    [Theory]
    [InlineData("elsewhere", false)]
    [InlineData("localhost", true)]
    public void Client_trusts_a_server_with_a_matching_name_or_direct_CA_signature(string name, bool delegated)
    {
        using var server = new TestServer(name, delegated);
        Create(false, server.AuthorityFile);
        _client.Connect("localhost", server.Port);
        using var connection = server.Accept();
        WaitForEvents(1);

        Assert.Equal("Connected Connected", _events[0]);
    }

    [Fact]
    public void Client_only_connects_to_a_server_with_a_pinned_key()
    {
        using var other = new TestServer();
        using var occupation = _host.Enter();
        var binding = new QuendaBinding(_time);
        using var client = new QuendaClient(false, _server.AuthorityFile, 30, null, binding);
        client.NetWorkStateChangedEvent += (state, _) => _events.Add($"{state}");
        Assert.Contains("QcRcInvalidArg", Assert.Throws<ArgumentException>(() => binding.AddPinnedPublicKeyFromCertificateString("no certificate")).Message);
        Assert.Contains("QcRcNoSuchFile", Assert.Throws<ArgumentException>(() => binding.AddPinnedPublicKeyFromCertificateFile("nowhere.crt")).Message);

        binding.AddPinnedPublicKeyFromCertificateString(File.ReadAllText(other.AuthorityFile));
        client.Connect("localhost", _server.Port);
        var rejection = Task.Run(() => Record.Exception(() => _server.AcceptSecure().ReadByte()));
        Wait(() => _events.Count > 0 && rejection.IsCompleted);
        binding.AddPinnedPublicKeyFromCertificateFile(_server.AuthorityFile);
        client.Connect("localhost", _server.Port);
        using var connection = _server.Accept();
        WaitForEvents(2);

        Assert.Equal(["FailToConnect", "Connected"], _events);
    }

    [Fact]
    public void Notification_is_not_sent_to_the_server_after_its_timeout()
    {
        using var connection = Connect();
        _client.Notify("late", "news", timeout: 0);
        _client.Notify("timely", "news", timeout: 5);

        Assert.Equal("timely", connection.Receive().Msg.Route);
    }

    [Theory]
    [InlineData(5, false)]
    [InlineData(20, true)]
    public void Disconnecting_resets_the_connection_if_the_server_is_silent(int seconds, bool isReset)
    {
        using var connection = Connect();
        SendPurchase("chest");
        connection.Receive();
        _time.Advance(TimeSpan.FromSeconds(seconds));
        _client.Disconnect();
        Exception? end = null;
        while (end == null)
            end = Record.Exception(connection.Receive);

        // Only a reset causes a SocketException on the server.
        Assert.Equal(isReset, end.InnerException is SocketException);
    }

    [Fact]
    public void Client_reports_why_the_server_refused_the_connection()
    {
        Create(false, _server.AuthorityFile);
        NetworkError? reason = null;
        _client.NetWorkStateChangedEvent += (_, error) => reason = error;
        _client.Connect("localhost", _server.Port);
        using var connection = _server.Accept(new Welcome { Code = "TVR-426", Msg = "too old" });
        WaitForEvents(1);

        Assert.Equal(new NetworkError("TVR-426", "too old"), reason);
    }

    [Fact]
    public void Pending_requests_fail_when_the_client_is_disposed()
    {
        using var connection = Connect();
        SendPurchase("one");
        _client.Request<SimpleResponse>("again", new PurchaseRequest(), _ => { }, _ => SendPurchase("from the error"));
        connection.Respond(connection.Receive().Msg, ByteString.Empty);
        _client.Dispose();
        _host.Advance(1);
        _host.Advance(1);

        Assert.Equal(["one: QND-LIB-INT quenda exited ", "from the error: QND-LIB-INT quenda exited "], _events);
    }

    [Fact]
    public void Request_ends_only_once_when_several_outcomes_coincide()
    {
        const int Requests = 2000;
        var ends = new int[Requests];
        var connection = Connect();
        for (var i = 0; i < Requests; i++)
        {
            var request = i;
            _client.Request<SimpleResponse>("ask", new PurchaseRequest(), _ => ends[request]++, _ => ends[request]++, timeout: 1);
        }
        // Receives half of the requests before the clock advances. Otherwise, they could time out before they are sent, and would be
        // discarded.
        var received = Enumerable.Range(0, Requests / 2).Select(_ => connection.Receive().Msg).ToList();
        Task.Run(() =>
        {
            foreach (var request in received)
                connection.Respond(request, ByteString.Empty);
            connection.Dispose();
        });
        _time.Advance(TimeSpan.FromSeconds(1));
        Wait(() => _events.Count > 0);

        Assert.All(ends, static count => Assert.Equal(1, count));
    }

    private void Create(bool reconnects, string authority)
    {
        _client?.Dispose();
        using var occupation = _host.Enter();
        _client = new QuendaClient(reconnects, authority, 30, null, new QuendaBinding(_time));
        _client.NetWorkStateChangedEvent += (state, _) => _events.Add($"{state} {_client.State}");
    }

    private TestConnection Connect(Welcome? welcome = null, bool reconnects = false)
    {
        Create(reconnects, _server.AuthorityFile);
        _client.Connect("localhost", _server.Port);
        var connection = _server.Accept(welcome);
        WaitForEvents(1);
        Assert.Equal(["Connected Connected"], _events);
        _events.Clear();
        return connection;
    }

    private void SendPurchase(string product) => SendPurchase(new PurchaseRequest { ProductId = product });

    private void SendPurchase(PurchaseRequest message, int timeout = IQuendaClient.WithoutTimeout) => _client.Request<SimpleResponse>(
        "ask", message,
        answer => _events.Add($"{message.ProductId}: {answer.Msg}"),
        error => _events.Add($"{message.ProductId}: {error.Code} {error.Msg} {error.Metadata?["until"]}"),
        timeout);

    private void WaitForEvents(int events) => Wait(() => _events.Count >= events);

    private void Wait(Func<bool> condition) => Poll.Until(condition, () => _host.Advance(0.01));

    private sealed record Named(string Name);
}
