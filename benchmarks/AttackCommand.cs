using System.Diagnostics;
using System.Net;
using Taloran.Benchmarks.Accounts;

namespace Taloran.Benchmarks;

/// <summary>Runs attacks of <see cref="Attacker"/>, each on a new server, and reports how they affect honest players.</summary>
internal static class AttackCommand
{
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(250);
    private static readonly TimeSpan Timeout = TimeSpan.FromSeconds(5);

    public static async Task Run(string[] arguments)
    {
        var (names, addresses) = ArgumentReader.Read(arguments, static reader => (reader.ReadNames("attack", Attacker.Attacks.Keys), reader.ReadCount(1)));
        foreach (var name in names)
            await Run(name, addresses);
    }

    private static async Task Run(string name, int addresses)
    {
        var attack = Attacker.Attacks[name];
        if (attack.UsesOneAddress)
            addresses = 1;
        using var server = new AccountServer(attack.MaxBattles);
        await server.Start();
        if (attack.RejectsResults)
            server.RejectResults();
        // The first request to a server is slow, so this sign-up also warms it up.
        var known = await HonestPlayers.CreatePlayer(server);
        if (attack.FreeDiskBytes != null)
        {
            await server.Kill();
            await server.Start(attack.FreeDiskBytes);
        }
        var before = attack.Growth is { } growth ? await growth.Count(server) : 0;
        using var attackers = StartAttackers(name, addresses, server);
        var losses = attack.MeasureLosses?.Invoke(server, attackers.StandardInput);
        var times = new List<double>();
        var newcomers = new List<Task>();
        var peakMegabytes = 0.0;
        for (var watch = Stopwatch.StartNew();
            watch.Elapsed < attack.Duration || losses is { IsCompleted: false };
            peakMegabytes = Math.Max(peakMegabytes, server.Megabytes))
        {
            newcomers.Add(Measure(attack.HitsNeighbours
                ? Attacker.GetAddress(newcomers.Count % addresses)
                : IPAddress.Parse($"127.0.0.{newcomers.Count % 250 + 2}")));
            await server.Run(Pause);
        }
        await Task.WhenAll(newcomers);
        var consequences = losses != null ? $" {await losses}" : "";
        if (attack.Growth is { } grown)
            consequences += $" {grown.Name} {await grown.Count(server) - before}";
        var disk = Directory.GetFiles(server.Folder).Sum(static file => new FileInfo(file).Length) / 1e6;
        attackers.StandardInput.Close();
        var done = await attackers.StandardOutput.ReadToEndAsync();
        times.Sort();
        var lockedOut = times.Count(static time => time >= Timeout.TotalMilliseconds);
        Console.WriteLine(FormattableString.Invariant(
            $"attack {name} addresses {addresses} done {done.Trim()} sign_in_ms {times[times.Count / 2]:0} worst_ms {times[^1]:0} locked_out {lockedOut} MB {peakMegabytes:0} disk_MB {disk:0}{consequences}"));

        async Task Measure(IPAddress address)
        {
            var watch = Stopwatch.StartNew();
            try
            {
                await SignIn(address).WaitAsync(Timeout);
            }
            catch (Exception error) when (error is not RejectedException)
            {
                watch = null;
            }
            lock (times)
                times.Add(watch?.Elapsed.TotalMilliseconds ?? Timeout.TotalMilliseconds);
        }

        async Task SignIn(IPAddress address)
        {
            try
            {
                // Uses an existing account if the server may reject new players: if the disk is full, or if attackers use the
                // same address.
                await using var device = attack.FreeDiskBytes == null && !attack.HitsNeighbours
                    ? await HonestPlayers.SignUp(server, address)
                    : await HonestPlayers.SignIn(server, known, address);
            }
            // The server saves several requests in one transaction. If a battle result makes it fail, the player tries again.
            catch (RejectedException) when (attack.RejectsResults)
            {
                await SignIn(address);
            }
        }
    }

    // Gives the attackers a lower priority than the server. Real attackers have their own computers.
    private static Process StartAttackers(string name, int addresses, AccountServer server)
    {
        var start = ChildProcess.CreateStartInfo("attackers", name, $"{addresses}", $"{server.Port}", server.CertificateFile);
        start.RedirectStandardInput = start.RedirectStandardOutput = true;
        var process = Process.Start(start)!;
        process.PriorityClass = ProcessPriorityClass.BelowNormal;
        return process;
    }
}
