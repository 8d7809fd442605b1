using Google.Protobuf.WellKnownTypes;
using Taloran.Benchmarks.Accounts;
using Taloran.Benchmarks.Battles;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

public sealed class BattleTests(TestServer server) : IClassFixture<TestServer>
{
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
        using var battle = new OnlineBattle(NetworkBattle.Load(), pushes);
        Assert.True(await battle.Until(static player => player.Gameplay.Status == GameplayStatus.Running));
        battle.GiveUp();
        Assert.True(await battle.Until(static player => player.Reward != null));
        GetLogsResponse logs;
        do
            logs = await home.Ask<GetLogsResponse>("matchHandler.getLogs", new Any());
        while (logs.MatchLogs.Count == 0);

        Assert.StartsWith("127.0.0.1:", pushes[0].Host);
        Assert.Equal((Result.Won, battle.Players[0].Reward!.Score), (logs.MatchLogs[0].Result, logs.MatchLogs[0].ScoreDelta));
        Assert.Equal(Result.Lost, Assert.Single((await visitor.Ask<GetLogsResponse>("matchHandler.getLogs", new Any())).MatchLogs).Result);
    }
}
