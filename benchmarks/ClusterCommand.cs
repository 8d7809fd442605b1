using System.Diagnostics;
using Google.Protobuf.WellKnownTypes;
using Taloran.Benchmarks.Accounts;
using Taloran.Benchmarks.Battles;
using Taloran.Benchmarks.Cluster;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Benchmarks;

/// <summary>
/// Plays battles on servers that are programs of their own. One of them is killed in the middle of a battle and started again,
/// and so is the list by which they find each other. Then nothing carries their calls for a minute, in which players get bots.
/// At the end of the last battle the account server is away for a while.
/// </summary>
internal static class ClusterCommand
{
    private const int Battles = 30;
    private const int KillDuringBattle = 10;
    private const int RestartDuringBattle = 20;

    private static readonly TimeSpan AccountServerDowntime = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan NatsDowntime = TimeSpan.FromMinutes(1);

    // For everything together, which takes two to four minutes.
    private static readonly TimeSpan Timeout = TimeSpan.FromMinutes(10);
    private static readonly GameData Game = NetworkBattle.Load();

    public static async Task Run(string[] arguments)
    {
        var count = ArgumentReader.Read(arguments, static reader => reader.ReadCount(3));
        using var services = new ClusterServices();
        var folder = Directory.CreateTempSubdirectory("taloran").FullName;
        var (port, matchmakerPort) = (ClusterServices.FindPort(), ClusterServices.FindPort());
        var accounts = Start("backend", ("TALORAN_SERVER_FOLDER", folder), ("TALORAN_SERVER_PORT", $"{port}"));
        var servers = Enumerable.Range(0, count).ToDictionary(static _ => ClusterServices.FindPort(), static _ => (Process?)null);
        foreach (var room in servers.Keys)
            servers[room] = StartServer(room);

        using var pairing = new SemaphoreSlim(1);
        var (begun, reported, interrupted, killed, recovered, late, (bots, meeting)) = (0, 0, 0, 0, false, 0.0, (0.0, 0.0));
        try
        {
            ClusterServices.WaitFor(port);
            await Play().WaitAsync(Timeout);
            Console.WriteLine(FormattableString.Invariant($"server private_MB {servers.Values.Max(static process => ReadPrivateMegabytes(process!)):0}"));
        }
        finally
        {
            // Whatever fails: nobody else would end them.
            foreach (var process in servers.Values.Append(accounts))
                process!.Kill();
            Directory.Delete(folder, true);
        }
        Console.WriteLine(FormattableString.Invariant(
            $"cluster servers {count} battles {begun} reported {reported} interrupted {interrupted} recovered {(recovered ? "yes" : "no")} bots_after_s {bots:0.0} meeting_after_s {meeting:0.0} late_result_s {late:0.0}"));

        async Task Play()
        {
            // One server is left to step in for the one that is killed.
            await Task.WhenAll(Enumerable.Range(0, Math.Max(1, count - 1)).Select(_ => Task.Run(PlayPair)));
            (bots, meeting) = await SearchWithoutNats();
            late = await EndBattleWithoutAccounts();
        }

        // Answers for how many seconds two players waited at most until they got bots, and how long after the silence others met.
        async Task<(double Bots, double Meeting)> SearchWithoutNats()
        {
            var longest = TimeSpan.Zero;
            var silence = Stopwatch.StartNew();
            await services.RunWithoutNats(async () =>
            {
                while (silence.Elapsed < NatsDowntime)
                {
                    var search = Stopwatch.StartNew();
                    await TrySearch();
                    longest = search.Elapsed > longest ? search.Elapsed : longest;
                }
            });
            silence.Restart();
            while (!await TrySearch())
            {
            }
            return (longest.TotalSeconds, silence.Elapsed.TotalSeconds);
        }

        async Task<bool> TrySearch()
        {
            await using var home = await SignUp();
            await using var visitor = await SignUp();
            return await DeviceConnection.TryFindBattle(home, visitor) != null;
        }

        // Answers how many seconds after the return of the account server a device has heard of the result.
        async Task<double> EndBattleWithoutAccounts()
        {
            MatchFoundPush[] pushes;
            string token;
            await using (var home = await Connect())
            await using (var visitor = await SignUp())
            {
                token = (await home.SignUp()).AccessToken;
                pushes = await DeviceConnection.FindBattle(home, visitor);
            }
            using var battle = new OnlineBattle(Game, pushes);
            await battle.WaitUntil(static player => player.Gameplay.Status == GameplayStatus.Running);
            accounts.Kill();
            battle.GiveUp();
            await battle.WaitUntil(static player => player.Reward != null);
            await Task.Delay(AccountServerDowntime);
            accounts = Start("backend", ("TALORAN_SERVER_FOLDER", folder), ("TALORAN_SERVER_PORT", $"{port}"));
            ClusterServices.WaitFor(port);
            var watch = Stopwatch.StartNew();
            await using var returned = await Connect();
            var state = await returned.Request<AuthenticateResponse>("playerHandler.authenticate", new AuthenticateRequest { AccessToken = token });
            if (state.Stats.GamesPlayed == 0)
                await returned.ReceivePush(Pushes.MatchBooked);
            return watch.Elapsed.TotalSeconds;
        }

        async Task PlayPair()
        {
            while (Interlocked.Increment(ref begun) is var number && number <= Battles)
            {
                // New ones each time, as nobody meets people for long who always gives up at once.
                await using var home = await SignUp();
                await using var visitor = await SignUp();
                var pushes = await FindBattle(home, visitor);
                var room = int.Parse(pushes[0].Host.Split(':')[1]);
                recovered |= room == killed;
                using var battle = new OnlineBattle(Game, pushes);
                await battle.WaitUntil(static player => player.Gameplay.Status == GameplayStatus.Running);
                await battle.WaitUntil(static _ => false, seconds: 2);
                if (number == KillDuringBattle)
                {
                    servers[room]!.Kill();
                    servers[room] = StartServer(room);
                    killed = room;
                }
                if (number == RestartDuringBattle)
                    services.RestartEtcd();
                battle.GiveUp();
                if (!await battle.WaitUntil(static player => player.Reward != null))
                    Interlocked.Increment(ref interrupted);
                else if (await IsBooked(home, battle.Players[0].Gameplay.Id))
                    Interlocked.Increment(ref reported);
            }
            Interlocked.Decrement(ref begun);
        }

        // One pair after the other, or they would meet each other.
        async Task<MatchFoundPush[]> FindBattle(DeviceConnection home, DeviceConnection visitor)
        {
            await pairing.WaitAsync();
            try
            {
                return await DeviceConnection.FindBattle(home, visitor);
            }
            finally
            {
                pairing.Release();
            }
        }

        // The accounts hear of a result from the battle server, which tells its players at the same time.
        static async Task<bool> IsBooked(DeviceConnection device, string battle)
        {
            for (var tries = 0; tries < 50; tries++)
            {
                if ((await device.Request<GetLogsResponse>("matchHandler.getLogs", new Any())).MatchLogs.Any(log => log.MatchId == battle))
                    return true;
                await Task.Delay(100);
            }
            return false;
        }

        Task<DeviceConnection> Connect() => DeviceConnection.Connect(port, Path.Combine(folder, "ca_root.crt"));

        async Task<DeviceConnection> SignUp()
        {
            var device = await Connect();
            await device.SignUp();
            return device;
        }

        Process StartServer(int room) => Start("server", ("SERVER_ID", $"battles-{room}"), ("ROOM_PORT", $"{room}"), ("SHUTDOWN_DELAY", "500"));

        Process Start(string program, params (string Name, string Value)[] settings)
        {
            var start = ChildProcess.CreateStartInfo(program);
            start.RedirectStandardOutput = true;
            foreach (var (name, value) in settings.Append(("NATS_URL", services.NatsUrl)).Append(("ETCD_URL", services.EtcdUrl)).Append(("MATCHMAKER_URL", $"http://localhost:{matchmakerPort}")))
                start.Environment[name] = value;
            var process = Process.Start(start)!;
            process.BeginOutputReadLine();
            return process;
        }
    }

    // Memory that programs share with others or with their files costs a machine nothing for each server.
    private static double ReadPrivateMegabytes(Process process) => File.ReadLines($"/proc/{process.Id}/status")
        .Where(static line => line.StartsWith("RssAnon:", StringComparison.Ordinal)).Select(static line => double.Parse(line.Split(' ')[^2]) / 1000).First();
}
