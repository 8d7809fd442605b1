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
/// Plays battles on several battle servers, each in a separate process, with some failures:
/// 1. During one battle, its server is killed and restarted.
/// 2. During another battle, etcd is killed and restarted. The servers find each other through it.
/// 3. After these battles, NATS is stopped for a minute. Without it, servers cannot call each other, so players get bots.
/// 4. At the end of the last battle, the account server is down for a while.
/// </summary>
internal static class ClusterCommand
{
    private const int Battles = 30;
    private const int KillDuringBattle = 10;
    private const int RestartDuringBattle = 20;

    private static readonly TimeSpan AccountServerDowntime = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan NatsDowntime = TimeSpan.FromMinutes(1);

    // The whole benchmark takes two to four minutes.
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
        foreach (var roomPort in servers.Keys)
            servers[roomPort] = StartServer(roomPort);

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
            // Kills the processes even after an error because nothing else would stop them.
            foreach (var process in servers.Values.Append(accounts))
                process!.Kill();
            Directory.Delete(folder, true);
        }
        Console.WriteLine(FormattableString.Invariant(
            $"cluster servers {count} battles {begun} reported {reported} interrupted {interrupted} recovered {(recovered ? "yes" : "no")} bots_after_s {bots:0.0} meeting_after_s {meeting:0.0} late_result_s {late:0.0}"));

        async Task Play()
        {
            // If there are several servers, leaves one idle. It can replace the one that is killed.
            await Task.WhenAll(Enumerable.Range(0, Math.Max(1, count - 1)).Select(_ => Task.Run(PlayPair)));
            (bots, meeting) = await SearchWithoutNats();
            late = await EndBattleWithoutAccounts();
        }

        // Returns two times in seconds: the longest search that ended with bots while NATS was stopped, and the time from the restart
        // of NATS until players met each other.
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

        // Returns the time in seconds from when the restarted account server accepts connections until a client has the result.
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
                // Uses new players each time because players who always give up immediately soon have to fight bots.
                await using var home = await SignUp();
                await using var visitor = await SignUp();
                var pushes = await FindBattle(home, visitor);
                var roomPort = int.Parse(pushes[0].Host.Split(':')[1]);
                recovered |= roomPort == killed;
                using var battle = new OnlineBattle(Game, pushes);
                await battle.WaitUntil(static player => player.Gameplay.Status == GameplayStatus.Running);
                await battle.WaitUntil(static _ => false, seconds: 2);
                if (number == KillDuringBattle)
                {
                    servers[roomPort]!.Kill();
                    servers[roomPort] = StartServer(roomPort);
                    killed = roomPort;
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

        // Only one pair searches at a time. Otherwise, players of different pairs could meet.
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

        // Retries for a few seconds: the battle server reports the result to the players and the account server at the same
        // time, so the account server may not have recorded it yet.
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

        Process StartServer(int roomPort) => Start("server", ("SERVER_ID", $"battles-{roomPort}"), ("ROOM_PORT", $"{roomPort}"), ("SHUTDOWN_DELAY", "500"));

        Process Start(string program, params (string Name, string Value)[] settings)
        {
            var start = ChildProcess.CreateStartInfo(program);
            start.RedirectStandardOutput = true;
            foreach (var (name, value) in settings
                .Append(("NATS_URL", services.NatsUrl))
                .Append(("ETCD_URL", services.EtcdUrl))
                .Append(("MATCHMAKER_URL", $"http://localhost:{matchmakerPort}")))
                start.Environment[name] = value;
            var process = Process.Start(start)!;
            process.BeginOutputReadLine();
            return process;
        }
    }

    // Ignores memory that is shared with other processes or backed by files, because it does not grow with the number of servers.
    private static double ReadPrivateMegabytes(Process process) => File.ReadLines($"/proc/{process.Id}/status")
        .Where(static line => line.StartsWith("RssAnon:", StringComparison.Ordinal)).Select(static line => double.Parse(line.Split(' ')[^2]) / 1000).First();
}
