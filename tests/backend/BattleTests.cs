using Engine;
using Google.Protobuf.WellKnownTypes;
using Logging;
using Taloran.Benchmarks.Accounts;
using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Transport;
using Taloran.Shared.Protos;
using Player = Taloran.Shared.Game.Model.Player;

namespace Taloran.Backend.Tests;

public sealed class BattleTests(TestServer server) : IClassFixture<TestServer>
{
    private static readonly GameData Game = NetworkBattle.Load();

    [Fact]
    public async Task Two_players_who_wait_fight_each_other_and_the_accounts_hear_who_won()
    {
        await using var home = await server.Connect();
        await using var visitor = await server.Connect();
        DeviceLine[] devices = [home, visitor];
        foreach (var device in devices)
        {
            await device.SignUp();
            await device.Ask<FindMatchResponse>("matchHandler.findMatch", new Any());
        }
        var pushes = await Task.WhenAll(devices.Select(static device => device.ReceivePush<MatchFoundPush>()));
        var players = pushes.Select(Join).ToList();
        await Play(players, () => players.TrueForAll(static player => player.Gameplay.Status == GameplayStatus.Running));
        using (players[1].Host.Enter())
        {
            var validation = default(GiveUpValidation);
            players[1].Gameplay.Scheduler.Schedule(default(GiveUpActionData), ref validation);
        }
        await Play(players, () => players.TrueForAll(static player => player.Reward != null));
        GetLogsResponse logs;
        do
            logs = await home.Ask<GetLogsResponse>("matchHandler.getLogs", new Any());
        while (logs.MatchLogs.Count == 0);
        players.ForEach(static player => player.Dispose());

        Assert.StartsWith("127.0.0.1:", pushes[0].Host);
        Assert.Equal((Result.Won, players[0].Reward!.Score), (logs.MatchLogs[0].Result, logs.MatchLogs[0].ScoreDelta));
        Assert.Equal(Result.Lost, Assert.Single((await visitor.Ask<GetLogsResponse>("matchHandler.getLogs", new Any())).MatchLogs).Result);
    }

    private static RemotePlayer Join(MatchFoundPush push)
    {
        var host = new EngineHost(new HostSettings { StepLength = 1f / 60, Log = new Log(null) });
        using var occupation = host.Enter();
        var profiles = new ProfileFactory(new CardFactory(Game.CardDataset, 1.1f));
        var (team, data) = ((Team)push.Team, Game.MatchDataset.MultiplayerMatch);
        var match = new Match(
            data, Game.MapDataset.Find(push.Map), DateTime.UnixEpoch,
            new Player(team, data.Player, profiles.CreatePlayer("", "", 0, 1, push.Profile.Deck.AsKeys())),
            new Player(team.Opposite(), data.Player, profiles.CreatePlayer("", "", 0, 1, push.Opponent.Deck.AsKeys())));
        return new RemotePlayer(host, Game, match, team, push.MatchToken, new UdpTransport(), int.Parse(push.Host.Split(':')[1]));
    }

    /// <summary>Lets the players' time pass beside that of the server, which runs on its own.</summary>
    private static async Task Play(List<RemotePlayer> players, Func<bool> condition)
    {
        for (var ticks = 0; !condition(); ticks++)
        {
            Assert.True(ticks < 100, "The battle does not go on.");
            players.ForEach(static player => player.Tick());
            await Task.Delay(50);
        }
    }
}
