using System.Net;
using Engine.Tests;
using Google.Protobuf;
using Microsoft.Extensions.Time.Testing;
using NQuenda;
using NQuenda.Protos;
using Taloran.Backend.Battles;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

public sealed class BattleServersTests : IClusterNative
{
    private const int ServerCount = 3;

    private static readonly CreateMatchRequest Players = new() { Player = Describe("home"), Opponent = Describe("visitor") };

    private readonly FakeTimeProvider _clock = new();
    private bool _isUnreachable = true;
    private string? _errorCode;
    private Func<Request, Task<Response>>? _receive;

    [Theory]
    [InlineData(null)]
    [InlineData("QND-404")]
    public async Task Unreachable_battle_servers_cause_a_single_timeout_and_are_tried_again(string? errorCode)
    {
        _errorCode = errorCode;
        var pool = new BattleServerPool(_clock);
        await using var servers = new BattleServers(this, pool, _clock);
        await servers.Join(static _ => Task.FromResult(new SimpleResponse()), static _ => Task.CompletedTask);
        for (var server = 0; server < ServerCount; server++)
            pool.AddReady(new BattleServerPool.Server($"tower-{server}", "tower.local"));

        Assert.Null(await Create());
        Assert.InRange(_clock.GetUtcNow() - _clock.Start, TimeSpan.Zero, TimeSpan.FromSeconds(6));
        Assert.Equal(0, servers.CountBattles("home"));

        _isUnreachable = false;
        for (var server = 0; server < ServerCount; server++)
            Assert.NotNull(await Create());

        Task<(string Host, CreateMatchResponse Battle)?> Create()
        {
            var battle = servers.Create(Players);
            Poll.Until(() => battle.IsCompleted, () => _clock.Advance(TimeSpan.FromSeconds(0.1)));
            return battle;
        }
    }

    [Theory]
    [InlineData(false, 1, "")]
    [InlineData(true, 0, ApiErrorCodes.Cancelled)]
    public async Task No_shows_only_count_if_nobody_cancelled_during_the_setup(bool hasCancelled, int expected, string code)
    {
        _isUnreachable = false;
        var (pool, reports) = (new BattleServerPool(_clock), 0);
        await using var servers = new BattleServers(this, pool, _clock);
        await servers.Join(static _ => Task.FromResult(new SimpleResponse()), _ => Task.FromResult(reports++));
        pool.AddReady(new BattleServerPool.Server("tower-0", "tower.local"));
        var battle = (await servers.Create(Players))!.Value.Battle.MatchId;

        if (hasCancelled)
            servers.Release(battle, ["home", "visitor"]);
        var report = new MissMatchRequest { MatchId = battle, Absent = { "home", "visitor" } };
        var response = await _receive!(
            new Request { Type = RPCType.User, Msg = new Msg { Route = "metagame.matchRemote.missMatch", Data = report.ToByteString() } });

        Assert.Equal((expected, code), (reports, SimpleResponse.Parser.ParseFrom(response.Data).Code));
    }

    [Fact]
    public async Task New_battle_server_starts_on_demand_after_idle_ones_are_stopped()
    {
        var pool = new BattleServerPool();
        await using var servers = new InProcessBattleServers(TestServer.Game.Value, new LocalCluster(), pool, maxServers: 1, IPAddress.Loopback);
        for (var battle = 0; battle < 2; battle++)
        {
            BattleServerPool.Server? server = null;
            // The previous server may take a while to shut down.
            for (var tries = 0; server == null && tries < 5; tries++)
                server = await pool.Reserve("home", "visitor");
            Assert.NotNull(server);
            pool.CompleteReservation(server.Id, null);
            pool.AddReady(server);

            servers.StopIdleServers();
        }
    }

    Task<bool> IClusterNative.Initialize(NQuenda.Server self, Func<Request, Task<Response>> answer, Action<ServiceDiscoveryAction, NQuenda.Server> onServer)
    {
        _receive = answer;
        for (var server = 0; server < ServerCount; server++)
            onServer(ServiceDiscoveryAction.ServerAdded, new NQuenda.Server($"tower-{server}", "game", "{}", "tower"));
        return Task.FromResult(true);
    }

    async Task<Response> IClusterNative.Rpc(string serverId, Request request, CancellationToken token)
    {
        if (_isUnreachable && _errorCode == null)
            await Task.Delay(Timeout.Infinite, token);
        return _isUnreachable ? new Response { Error = new Error { Code = _errorCode } } : new Response();
    }

    Task IClusterNative.Terminate() => Task.CompletedTask;

    private static CreateMatchRequest.Types.Player Describe(string id) => new() { Profile = new Profile { Id = id } };
}
