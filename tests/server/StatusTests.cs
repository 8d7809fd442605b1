using System.Text;
using Engine;
using Engine.Services;
using Logging;
using Taloran.Server.Matchmaker;

namespace Taloran.Server.Tests;

/// <summary>Tests what a server reports to the matchmaker and the room scheduler.</summary>
public sealed class StatusTests : IWebClient, IDisposable
{
    private readonly EngineHost _host;
    private readonly List<string> _sent = [];
    private readonly List<string> _errors = [];
    private string _response = "{}";
    private string? _error;

    public StatusTests()
    {
        _host = new EngineHost(new HostSettings { Log = new Log(null), Web = this });
        _host.Log.Received += entry => _errors.AddRange(entry.Kind == LogKind.Error ? [entry.Text] : []);
    }

    public void Dispose() => _host.Dispose();

    Task<WebResponse> IWebClient.Send(WebRequest request, CancellationToken token)
    {
        _sent.Add($"{request.Method} {request.Address} {Encoding.UTF8.GetString(request.Body)}");
        return Task.FromResult(new WebResponse(_error == null ? 200 : 0, Encoding.UTF8.GetBytes(_response), _error));
    }

    [Fact]
    public void Battle_server_sends_its_address_to_the_matchmaker()
    {
        using var occupation = _host.Enter();
        var forwarder = new MatchmakerForwarder(_host, CreateDefines(("SERVER_ID", "a \"b\""), ("ROOM_HOST", "play.example"), ("ROOM_PORT", "7800")));
        forwarder.SendReady();
        _error = "Connection refused";
        forwarder.SendTerminated();

        var body = """{"id":"a \"b\"","gameId":"taloran","roomType":"default","metadata":{"host":"play.example:7800"}}""";
        Assert.Equal(
            [
                $"PUT http://localhost:9003/games/taloran/rooms/default/room/resyncRoom {body}",
                $"PUT http://localhost:9003/games/taloran/rooms/default/room/deregisterRoom {body}",
            ],
            _sent);
        Assert.Contains("Connection refused", Assert.Single(_errors));
    }

    [Fact]
    public void Battle_server_keeps_reporting_that_it_is_ready_until_it_has_a_battle()
    {
        MatchmakerForwarder forwarder;
        using (_host.Enter())
        {
            forwarder = new MatchmakerForwarder(_host, CreateDefines());
            _error = "No route to host";
            forwarder.SendReady();
        }
        Run(65);
        Assert.Equal(["resyncRoom", "resyncRoom", "resyncRoom"], TakeOperations());
        Assert.Single(_errors);

        using (_host.Enter())
            forwarder.SendOccupied();
        Run(65);
        Assert.Equal(["startMatch"], TakeOperations());
    }

    [Fact]
    public void Server_pings_its_scheduler_and_shuts_down_when_told_to()
    {
        var ends = 0;
        using (_host.Enter())
        {
            var client = new CorvaneClient(_host, new CorvaneWebClient(this, "http://scheduler", "room1"));
            Assert.True(client.Ping().IsCompleted);
            Assert.Empty(_sent);
            new CorvaneForwarder(_host, CreateDefines(("PING_INTERVAL", "5000")), client, () => ends++).SendReady();
        }
        Run(4.5);
        Assert.Equal(["initialize", "room_ready"], TakeOperations());
        Run(1);
        Assert.Equal(["ping"], TakeOperations());
        _response = """{ "terminate": true }""";
        Run(20);

        Assert.Equal(["ping", "room_terminating", "ping"], TakeOperations());
        Assert.Equal(1, ends);
    }

    [Fact]
    public async Task Scheduler_client_passes_its_calls_on_to_the_native_library()
    {
        using var occupation = _host.Enter();
        var client = new CorvaneClient(_host, new CorvaneLibrary(TestLibrary.Find, "http://scheduler"));
        var ends = 0;
        Assert.Null(client.Address);
        Assert.EndsWith("Corvane: calling methods before initialization!", Assert.Single(_errors));
        await client.Initialize(() => ends++, metadata: """{"room":1}""", scheduler: "europe", id: "room1");
        await client.UpdateStatus(CorvaneClient.Status.Occupied);
        await client.Ping();

        Assert.Equal("hello", client.Address);
        Assert.Equal("hello", await client.PlayerEvent(CorvaneClient.Event.Join));
        Assert.Equal("", await client.PlayerEvent((CorvaneClient.Event)2));
        Assert.Equal("hello", await client.RoomEvent("fire", "{}"));
        TestLibrary.Terminate();
        _host.Advance(0.1);
        Assert.Equal(1, ends);
        Assert.Equal(
            [
                "set_debug", "set_on_terminating", "internal_create_client_with_ping_interval http://scheduler 0", "internal_initialize_with_scheduler_and_id europe room1", "internal_room_occupied",
                """internal_ping_with_metadata {"room":1}""", "internal_get_address", "internal_player_join", "internal_room_event_with_metadata fire {}",
            ],
            TestLibrary.Calls);
        Assert.EndsWith("Corvane client failed to initialize 😿 : http://scheduler", _errors[1]);
    }

    private static Defines CreateDefines(params (string Name, string Value)[] variables) =>
        new(name => variables.FirstOrDefault(variable => variable.Name == name).Value);

    private List<string> TakeOperations()
    {
        var operations = _sent.ConvertAll(static line => line.Split(' ')[1].Split('/')[^1]);
        _sent.Clear();
        return operations;
    }

    private void Run(double seconds)
    {
        for (var time = 0.0; time < seconds; time += 0.1)
            _host.Advance(0.1);
    }
}
