using System.Diagnostics;
using System.Net;
using Taloran.Benchmarks.Battles;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Benchmarks.Accounts;

/// <summary>Honest players on servers that are being attacked.</summary>
internal static class Bystanders
{
    private const int Battles = 10;

    private static readonly Lazy<GameData> Game = new(NetworkBattle.Load);

    public static async Task<DeviceLine> SignUp(AccountServer server, IPAddress? address = null)
    {
        var device = await DeviceLine.Connect(server.Port, server.AuthorityFile, address);
        await device.SignUp();
        return device;
    }

    /// <summary>Counts who stands on the board of the world above a new player: everybody who was invented for it.</summary>
    public static async Task<int> CountRivals(AccountServer server)
    {
        await using var device = await SignUp(server);
        return (await device.Ask<Ranking>("rankingHandler.getTopScores", new GetRankingRequest { Leaderboard = "global", PageSize = 1 })).Player.Rank - 1;
    }

    /// <summary>Lets pairs of players begin battles, and answers how many of these did not start.</summary>
    /// <param name="attackers">Hear of the port of each battle.</param>
    public static async Task<int> PlayBattles(AccountServer server, TextWriter attackers)
    {
        var playing = new List<Task<bool>>();
        while (playing.Count < Battles)
        {
            var devices = await Task.WhenAll(SignUp(server), SignUp(server));
            var pushes = await DeviceLine.FindBattle(devices);
            foreach (var device in devices)
                await device.DisposeAsync();
            await attackers.WriteLineAsync(pushes[0].Host.Split(':')[1]);
            await attackers.FlushAsync();
            playing.Add(Task.Run(() => Begin(pushes)));
        }
        return (await Task.WhenAll(playing)).Count(static started => !started);

        static async Task<bool> Begin(MatchFoundPush[] pushes)
        {
            // While players load the battle, strangers are there already.
            await Task.Delay(1000);
            using var battle = new OnlineBattle(Game.Value, pushes);
            return await battle.Until(static player => player.Gameplay.Status == GameplayStatus.Running);
        }
    }

    /// <summary>Lets one player after the other look for a battle, and answers how many opponents did not come.</summary>
    public static async Task<int> WaitForOthers(AccountServer server)
    {
        var players = new List<Task<bool>>();
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < Attack.TimeForBattles; await Task.Delay(1000))
            players.Add(WaitForOther());
        return (await Task.WhenAll(players)).Count(static missed => missed);

        async Task<bool> WaitForOther()
        {
            await using var device = await SignUp(server);
            if (await device.FindOpponent() is not { } push)
                return false;
            using var battle = new OnlineBattle(Game.Value, [push]);
            await battle.Until(static player => player.FailedToStart || player.Gameplay.Status == GameplayStatus.Running);
            return battle.Players[0].FailedToStart;
        }
    }
}
