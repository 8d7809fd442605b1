using System.Diagnostics;
using System.Net;
using Taloran.Benchmarks.Accounts;
using Taloran.Shared.Protos;

namespace Taloran.Benchmarks;

/// <summary>Attacks an account server of its own in all ways that <see cref="Attacker"/> knows, and tells how honest players fare meanwhile.</summary>
internal static class AttackCommand
{
    private static readonly TimeSpan Length = TimeSpan.FromSeconds(12);
    private static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(250);
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);

    public static async Task Run(string[] arguments)
    {
        var names = arguments.Length > 0 && arguments[0] != "all" ? arguments[0].Split(',') : [.. Attacker.Attacks.Keys];
        var addresses = arguments.Length > 1 ? int.Parse(arguments[1]) : 1;
        foreach (var name in names)
            await Run(name, addresses);
    }

    private static async Task Run(string name, int addresses)
    {
        using var server = new AccountServer();
        await server.Start();
        using var attackers = StartAttackers(name, addresses, server.AuthorityFile);
        var times = new List<double>();
        var newcomers = new List<Task>();
        var most = 0.0;
        for (var watch = Stopwatch.StartNew(); watch.Elapsed < Length; most = Math.Max(most, server.Megabytes))
        {
            newcomers.Add(Measure(IPAddress.Parse($"127.0.0.{newcomers.Count % 250 + 2}")));
            await server.Run(Pause);
        }
        await Task.WhenAll(newcomers);
        var disk = Directory.GetFiles(server.Folder).Sum(static file => new FileInfo(file).Length) / 1e6;
        attackers.StandardInput.Close();
        var done = await attackers.StandardOutput.ReadToEndAsync();
        times.Sort();
        Console.WriteLine(FormattableString.Invariant(
            $"attack {name} addresses {addresses} done {done.Trim()} sign_in_ms {times[times.Count / 2]:0} worst_ms {times[^1]:0} locked_out {times.Count(static time => time >= Patience.TotalMilliseconds)} MB {most:0} disk_MB {disk:0}"));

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
            await using var device = await DeviceLine.Connect(AccountServer.Port, server.AuthorityFile, address);
            await device.Ask<AuthenticateResponse>("playerHandler.create", new CreatePlayerRequest { Locale = "DE" });
        }
    }

    // They would have machines of their own, and take no processor from the server.
    private static Process StartAttackers(string name, int addresses, string authorityFile)
    {
        var start = OwnProgram.Describe("attackers", name, $"{addresses}", authorityFile);
        start.RedirectStandardInput = start.RedirectStandardOutput = true;
        var process = Process.Start(start)!;
        process.PriorityClass = ProcessPriorityClass.BelowNormal;
        return process;
    }
}
