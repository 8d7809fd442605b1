using Logging;
using Newtonsoft.Json;
using NQuenda;
using Taloran.Backend.Matchmaking;
using Taloran.Server;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Battles;

/// <summary>Gives battles to servers that wait for one, and hears how they ended.</summary>
internal sealed class BattleServers : IBattles, IAsyncDisposable
{
    private const string LogTag = "BattleServers";
    private const string BattleServerType = "game";

    private static readonly Route CreateMatch = new("gameRemote", "createMatch");

    private readonly ReadyRooms _rooms = new();
    private readonly Defines? _defines;
    private readonly QuendaCluster _cluster;
    private readonly OwnBattleServers? _own;
    private IAsyncDisposable? _reports;

    /// <param name="defines">How to find servers on other machines; without it they run in this process.</param>
    /// <param name="game">What battles are made of.</param>
    /// <param name="most">How many may run in this process.</param>
    public BattleServers(Defines? defines, GameData game, int most)
    {
        _defines = defines;
        if (defines != null)
        {
            _cluster = new QuendaCluster(new NatsCluster(new NatsConfig(defines.NatsUrl), new SDConfig(defines.EtcdUrl, defines.EtcdPrefix, [BattleServerType])));
            return;
        }
        var here = new LocalCluster();
        _cluster = new QuendaCluster(here.CreateMember(BattleServerType));
        _own = new OwnBattleServers(game, here, _rooms, most);
    }

    /// <summary>Begins to work with the battle servers.</summary>
    /// <param name="book">Takes the results of battles.</param>
    public async Task Join(Func<EndMatchRequest, Task<SimpleResponse>> book)
    {
        if (_defines != null)
            _reports = await RoomReports.Listen(_rooms, new Uri(_defines.MatchmakerUrl).Port);
        _cluster.RegisterRemote<EndMatchRequest, SimpleResponse>("matchRemote.endMatch", report =>
        {
            // The server stays busy until its players have seen the end, but they may go on.
            _rooms.Release(report.Players.Select(static player => player.Profile.Id));
            return book(report);
        });
        var metadata = JsonConvert.SerializeObject(new { stack = _defines?.Stack ?? "default" });
        await _cluster.Initialize(new NQuenda.Server($"metagame-{Guid.NewGuid()}", "metagame", metadata, Environment.MachineName, Frontend: true), (action, server) =>
        {
            // Its players need not wait for a result that will never come.
            if (action == ServiceDiscoveryAction.ServerRemoved)
                _rooms.Release(server.Id);
        });
    }

    public async Task<(string Host, CreateMatchResponse Battle)?> Create(CreateMatchRequest players)
    {
        while (await _rooms.Take(players.Player.Profile.Id, players.Opponent.Profile.Id) is { } room)
        {
            try
            {
                var battle = await _cluster.Rpc<CreateMatchResponse>(room.Id, CreateMatch, players);
                _rooms.Settle(room.Id, accepted: true);
                return (room.Host, battle);
            }
            catch (QuendaException error)
            {
                // It will report again when it can take a battle.
                Logger.LogWarn(LogTag, $"{room.Id} takes no battle: {error.Message}");
                _rooms.Settle(room.Id, accepted: false);
            }
        }
        return null;
    }

    public bool IsFighting(string account) => _rooms.IsFighting(account);

    /// <summary>Releases what is only needed while somebody plays.</summary>
    public void Rest() => _own?.Rest();

    public async ValueTask DisposeAsync()
    {
        if (_reports != null)
            await _reports.DisposeAsync();
        if (_own != null)
            await _own.DisposeAsync();
        await _cluster.Terminate();
    }
}
