using System.Diagnostics;
using System.Net;
using Taloran.Benchmarks.Accounts;
using Taloran.Benchmarks.Battles;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Benchmarks;

/// <summary>Attacks servers of its own in all ways that <see cref="Attacker"/> knows, and tells how honest players fare meanwhile.</summary>
internal static class AttackCommand
{
    private const int Battles = 10;
    private const int MaxBattles = 20;

    private static readonly TimeSpan Length = TimeSpan.FromSeconds(12);
    private static readonly TimeSpan LengthWithBattles = TimeSpan.FromSeconds(40);
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(250);
    // Attacks by players, who need time for their battles.
    private static readonly string[] Slow = ["own-rivals", "hidden-defeats", "absentees", "late-results"];
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);
    private static readonly Lazy<GameData> Game = new(NetworkBattle.Load);

    public static async Task Run(string[] arguments)
    {
        var (names, addresses) = Words.Read(arguments, static words => (words.Names("attack", Attacker.Attacks.Keys), words.Number(1)));
        foreach (var name in names)
            await Run(name, addresses);
    }

    private static async Task Run(string name, int addresses)
    {
        var isSlow = Slow.Contains(name);
        using var server = new AccountServer(name == "knocks" || isSlow ? MaxBattles : 0);
        await server.Start();
        if (name == "late-results")
            server.RefuseResults();
        var rivals = await CountRivals(server);
        using var attackers = StartAttackers(name, addresses, server);
        var battles = name == "knocks" ? PlayBattles(server, attackers.StandardInput) : null;
        var waiting = name == "absentees" ? WaitForOthers(server) : null;
        var times = new List<double>();
        var newcomers = new List<Task>();
        var most = 0.0;
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < (isSlow ? LengthWithBattles : Length) || battles is { IsCompleted: false }; most = Math.Max(most, server.Megabytes))
        {
            newcomers.Add(Measure(name == "half-open-neighbours" ? Attacker.GetAddress(newcomers.Count % addresses) : IPAddress.Parse($"127.0.0.{newcomers.Count % 250 + 2}")));
            await server.Run(Pause);
        }
        await Task.WhenAll(newcomers);
        var consequence = battles != null ? $" battles_lost {await battles}" : waiting != null ? $" nobody_came {await waiting}" : name == "countries" ? $" rivals_added {await CountRivals(server) - rivals}" : "";
        var disk = Directory.GetFiles(server.Folder).Sum(static file => new FileInfo(file).Length) / 1e6;
        attackers.StandardInput.Close();
        var done = await attackers.StandardOutput.ReadToEndAsync();
        times.Sort();
        Console.WriteLine(FormattableString.Invariant(
            $"attack {name} addresses {addresses} done {done.Trim()} sign_in_ms {times[times.Count / 2]:0} worst_ms {times[^1]:0} locked_out {times.Count(static time => time >= Patience.TotalMilliseconds)} MB {most:0} disk_MB {disk:0}{consequence}"));

        async Task Measure(IPAddress address)
        {
            var watch = Stopwatch.StartNew();
            try
            {
                await SignIn(address).WaitAsync(Patience);
            }
            catch (Exception error) when (error is not RefusedException)
            {
                watch = null;
            }
            lock (times)
                times.Add(watch?.Elapsed.TotalMilliseconds ?? Patience.TotalMilliseconds);
        }

        async Task SignIn(IPAddress address)
        {
            try
            {
                await using var device = await SignUp(server, address);
            }
            // What is saved together with a result that finds the disk full has to be asked for once more.
            catch (RefusedException) when (name == "late-results")
            {
                await SignIn(address);
            }
        }
    }

    private static async Task<DeviceLine> SignUp(AccountServer server, IPAddress? address = null)
    {
        var device = await DeviceLine.Connect(server.Port, server.AuthorityFile, address);
        await device.SignUp();
        return device;
    }

    // Everybody on the board of the world has more trophies than a new player.
    private static async Task<int> CountRivals(AccountServer server)
    {
        await using var device = await SignUp(server);
        return (await device.Ask<Ranking>("rankingHandler.getTopScores", new GetRankingRequest { Leaderboard = "global", PageSize = 1 })).Player.Rank - 1;
    }

    /// <summary>Lets pairs of players begin battles, and answers how many of these did not start.</summary>
    private static async Task<int> PlayBattles(AccountServer server, TextWriter attackers)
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
    private static async Task<int> WaitForOthers(AccountServer server)
    {
        var players = new List<Task<bool>>();
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < LengthWithBattles; await Task.Delay(1000))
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

    // They would have machines of their own, and take no processor from the server.
    private static Process StartAttackers(string name, int addresses, AccountServer server)
    {
        var start = OwnProgram.Describe("attackers", name, $"{addresses}", $"{server.Port}", server.AuthorityFile);
        start.RedirectStandardInput = start.RedirectStandardOutput = true;
        var process = Process.Start(start)!;
        process.PriorityClass = ProcessPriorityClass.BelowNormal;
        return process;
    }
}
