using System.Diagnostics;
using System.Net.Sockets;
using Engine;
using Taloran.Benchmarks.Accounts;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Util;

namespace Taloran.Benchmarks;

/// <summary>Lets many players at once work with the account server. On demand it is killed again and again meanwhile.</summary>
internal static class AccountCommand
{
    private const int Port = 3950;
    private const int Seconds = 20;
    private const int SecondsPerLife = 2;

    private static readonly TimeSpan Arrival = TimeSpan.FromSeconds(7);

    public static async Task Run(string[] arguments)
    {
        var count = arguments.Length > 0 ? int.Parse(arguments[0]) : 500;
        var kills = arguments.Length > 1 ? int.Parse(arguments[1]) : 0;
        var config = new ConfigCollection();
        config.Update(static name => File.ReadAllText(Path.Combine(ContentFolder.Path, "metagame", name + ".json")).ToJson()!);
        var folder = Directory.CreateTempSubdirectory("taloran").FullName;
        var authorityFile = Path.Combine(folder, "ca_root.crt");
        var server = await Start(folder);
        using var end = new CancellationTokenSource();
        var players = Enumerable.Range(0, count).Select(i => new LoadPlayer(Port, authorityFile, config, i)).ToArray();
        // Players come one after another, and are measured when all are there and the server is warm.
        var playing = players.Select(async (player, i) =>
        {
            await Task.Delay(Arrival * i / count);
            await Task.Run(() => player.Run(end.Token));
        }).ToArray();
        await Wait(server, Arrival + TimeSpan.FromSeconds(3));
        foreach (var player in players)
            player.Times.Clear();
        var watch = Stopwatch.StartNew();
        for (var i = 0; i < kills; i++)
        {
            await Wait(server, TimeSpan.FromSeconds(SecondsPerLife));
            server.Kill();
            await server.WaitForExitAsync();
            server = await Start(folder);
        }
        if (kills == 0)
            await Wait(server, TimeSpan.FromSeconds(Seconds));
        var seconds = watch.Elapsed.TotalSeconds;
        var times = players.SelectMany(static player => player.Times.ToArray()).Order().ToArray();
        end.Cancel();
        await Task.WhenAll(playing);
        Console.WriteLine(FormattableString.Invariant(
            $"server cpu_s {server.TotalProcessorTime.TotalSeconds:0.0} MB {server.WorkingSet64 / 1e6:0} median_ms {times[times.Length / 2]:0.0}"));
        server.Kill();
        Directory.Delete(folder, true);
        Console.WriteLine(FormattableString.Invariant(
            $"account players {count} requests_per_s {times.Length / seconds:0} p99_ms {times[times.Length * 99 / 100]:0} refused {players.Sum(static player => player.Refused)} lost {players.Sum(static player => player.Lost)}"));
    }

    private static async Task<Process> Start(string folder)
    {
        var start = OwnProgram.Describe("backend", "--alone");
        start.Environment["TALORAN_SERVER_FOLDER"] = folder;
        start.Environment["TALORAN_SERVER_PORT"] = $"{Port}";
        // The accounts are measured: everybody fights bots.
        start.Environment["TALORAN_BATTLES"] = "0";
        var server = Process.Start(start)!;
        while (true)
        {
            try
            {
                using var line = new TcpClient("127.0.0.1", Port);
                return server;
            }
            catch (SocketException)
            {
                await Wait(server, TimeSpan.FromMilliseconds(20));
            }
        }
    }

    // Players try again for ever, and would never tell that the server has gone.
    private static async Task Wait(Process server, TimeSpan time)
    {
        await Task.WhenAny(server.WaitForExitAsync(), Task.Delay(time));
        if (!server.HasExited)
            return;
        Console.Error.WriteLine($"The server ended by itself with code {server.ExitCode}. Its log is in {server.StartInfo.Environment["TALORAN_SERVER_FOLDER"]}.");
        Environment.Exit(1);
    }
}
