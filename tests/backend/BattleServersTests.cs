using Engine.Tests;
using Microsoft.Extensions.Time.Testing;
using NQuenda;
using NQuenda.Protos;
using Taloran.Backend.Battles;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

public sealed class BattleServersTests : IClusterNative
{
    private const int Rooms = 3;

    private static readonly CreateMatchRequest Players = new() { Player = Describe("home"), Opponent = Describe("visitor") };

    private readonly FakeTimeProvider _clock = new();
    private bool _away = true;
    private string? _fault;

    [Theory]
    [InlineData(null)]
    [InlineData("QND-404")]
    public async Task Players_wait_only_once_for_servers_that_nobody_reaches_and_meet_there_later(string? fault)
    {
        _fault = fault;
        var rooms = new ReadyRooms(_clock);
        await using var servers = new BattleServers(this, rooms, _clock);
        await servers.Join(static _ => Task.FromResult(new SimpleResponse()), static _ => Task.CompletedTask);
        for (var room = 0; room < Rooms; room++)
            rooms.Add(new ReadyRooms.Room($"tower-{room}", "tower.local"));

        Assert.Null(await Create());
        Assert.InRange(_clock.GetUtcNow() - _clock.Start, TimeSpan.Zero, TimeSpan.FromSeconds(6));
        Assert.Equal(0, servers.CountBattles("home"));

        _away = false;
        for (var room = 0; room < Rooms; room++)
            Assert.NotNull(await Create());

        Task<(string Host, CreateMatchResponse Battle)?> Create()
        {
            var battle = servers.Create(Players);
            Patience.Until(() => battle.IsCompleted, () => _clock.Advance(TimeSpan.FromSeconds(0.1)));
            return battle;
        }
    }

    Task<bool> IClusterNative.Initialize(NQuenda.Server self, Func<Request, Task<Response>> answer, Action<ServiceDiscoveryAction, NQuenda.Server> onServer)
    {
        for (var room = 0; room < Rooms; room++)
            onServer(ServiceDiscoveryAction.ServerAdded, new NQuenda.Server($"tower-{room}", "game", "{}", "tower"));
        return Task.FromResult(true);
    }

    async Task<Response> IClusterNative.Rpc(string serverId, Request request, CancellationToken token)
    {
        if (_away && _fault == null)
            await Task.Delay(Timeout.Infinite, token);
        return _away ? new Response { Error = new Error { Code = _fault } } : new Response();
    }

    Task IClusterNative.Terminate() => Task.CompletedTask;

    private static CreateMatchRequest.Types.Player Describe(string id) => new() { Profile = new Profile { Id = id } };
}
