using System.Net;
using System.Net.NetworkInformation;
using Google.Protobuf.WellKnownTypes;
using Logging;
using Taloran.Benchmarks.Accounts;
using Taloran.Benchmarks.Battles;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Tests;

public sealed class BattleTests(TestServer server) : IClassFixture<TestServer>
{
    [Fact]
    public async Task Account_servers_on_one_computer_use_different_battle_ports()
    {
        var other = new TestServer();
        await other.InitializeAsync();
        try
        {
            var hosts = await Task.WhenAll(new[] { server, other }.Select(static async server =>
            {
                await using var home = await server.Connect();
                await using var visitor = await server.Connect();
                return (await FindBattle(home, visitor))[0].Host;
            }));

            Assert.NotEqual(hosts[0], hosts[1]);
        }
        finally
        {
            await other.DisposeAsync();
        }
    }

    [Fact]
    public async Task Two_waiting_players_are_matched_and_their_battle_is_recorded()
    {
        // Loaded before the search because a battle does not wait long for its players.
        var game = NetworkBattle.Load();
        await using var home = await server.Connect();
        await using var visitor = await server.Connect();
        var pushes = await FindBattle(home, visitor);
        using var battle = new OnlineBattle(game, pushes);
        Assert.True(await battle.WaitUntil(static player => player.Gameplay.Status == GameplayStatus.Running));
        // This server only accepts players on this computer.
        Assert.Contains(IPEndPoint.Parse(pushes[0].Host), IPGlobalProperties.GetIPGlobalProperties().GetActiveUdpListeners());
        battle.GiveUp();
        Assert.True(await battle.WaitUntil(static player => player.Reward != null));
        GetLogsResponse logs;
        do
            logs = await home.Request<GetLogsResponse>("matchHandler.getLogs", new Any());
        while (logs.MatchLogs.Count == 0);

        Assert.StartsWith("127.0.0.1:", pushes[0].Host);
        Assert.Equal((Result.Won, battle.Players[0].Reward!.Score), (logs.MatchLogs[0].Result, logs.MatchLogs[0].ScoreDelta));
        Assert.Equal(Result.Lost, Assert.Single((await visitor.Request<GetLogsResponse>("matchHandler.getLogs", new Any())).MatchLogs).Result);
    }

    [Fact]
    public async Task Battle_result_is_recorded_later_if_the_disk_is_full()
    {
        await using var home = await server.Connect();
        await using var visitor = await server.Connect();
        using var battle = new OnlineBattle(NetworkBattle.Load(), await FindBattle(home, visitor));
        Assert.True(await battle.WaitUntil(static player => player.Gameplay.Status == GameplayStatus.Running));
        var rejected = new TaskCompletionSource();
        Log.ProcessWide.Received += OnLogged;
        server.Execute("CREATE TRIGGER full BEFORE INSERT ON records BEGIN SELECT RAISE(ROLLBACK, 'disk full'); END");
        try
        {
            battle.GiveUp();
            Assert.True(await battle.WaitUntil(static player => player.Reward != null));
            await rejected.Task.WaitAsync(TimeSpan.FromMinutes(1));
            Assert.Empty((await home.Request<GetLogsResponse>("matchHandler.getLogs", new Any())).MatchLogs);
        }
        finally
        {
            Log.ProcessWide.Received -= OnLogged;
            server.Execute("DROP TRIGGER full");
        }

        var notification = await home.ReceivePush(Pushes.MatchBooked);

        Assert.Equal((Result.Won, battle.Players[0].Reward!.Score, 1), (notification.Result, notification.Reward.ScoreWon, notification.GamesPlayed));
        Assert.Equal(Result.Lost, (await visitor.ReceivePush(Pushes.MatchBooked)).Result);

        void OnLogged(LogEntry entry)
        {
            if (entry.Text.Contains(server.PlayersFile, StringComparison.Ordinal))
                rejected.TrySetResult();
        }
    }

    [Fact]
    public async Task Players_with_two_unfinished_battles_wait_three_seconds_for_a_bot()
    {
        await using var home = await server.Connect();
        await using var visitor = await server.Connect();
        await FindBattle(home, visitor);
        await DeviceConnection.FindBattle(home, visitor);

        foreach (var client in new[] { home, visitor })
        {
            Assert.Equal(3, (await client.Request<FindMatchResponse>("matchHandler.findMatch", new Any())).TimeEstimate);
            server.Clock.Advance(TimeSpan.FromSeconds(3));
            await client.ReceivePush<OfflineMatchPush>();
        }
    }

    [Fact]
    public async Task Player_waits_up_to_ten_seconds_for_an_opponent_if_others_are_online()
    {
        await using var early = await server.Connect();
        await using var late = await server.Connect();
        await early.SignUp();
        await late.SignUp();
        Assert.Equal(10, (await early.Request<FindMatchResponse>("matchHandler.findMatch", new Any())).TimeEstimate);
        server.Clock.Advance(TimeSpan.FromSeconds(9.9));
        await late.Request<FindMatchResponse>("matchHandler.findMatch", new Any());

        Assert.NotEqual((await early.ReceivePush<MatchFoundPush>()).MatchToken, (await late.ReceivePush<MatchFoundPush>()).MatchToken);
    }

    private static async Task<MatchFoundPush[]> FindBattle(params DeviceConnection[] clients)
    {
        foreach (var client in clients)
            await client.SignUp();
        return await DeviceConnection.FindBattle(clients);
    }
}
