using System.Diagnostics;
using Taloran.Benchmarks.Accounts;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks;

/// <summary>
/// Load test: many players use the account server at the same time. On request, the server is killed repeatedly during the test.
/// </summary>
internal static class AccountCommand
{
    private const int Seconds = 20;
    private const int SecondsBetweenKills = 2;

    private static readonly TimeSpan ArrivalTime = TimeSpan.FromSeconds(7);

    public static async Task Run(string[] arguments)
    {
        var (count, kills) = ArgumentReader.Read(arguments, static reader => (reader.ReadCount(500), (int)reader.ReadAmount(0)));
        var config = new ConfigCollection();
        var game = GameData.Load();
        config.Update(name => EconomyDocuments.Read(name, game));
        using var server = new AccountServer();
        await server.Start();
        using var cancellation = new CancellationTokenSource();
        var players = Enumerable.Range(0, count).Select(i => new LoadPlayer(server, config, i)).ToArray();
        // Players arrive one after another. The measurement starts when all of them have arrived and the server has warmed up.
        var playing = players.Select(async (player, i) =>
        {
            await Task.Delay(ArrivalTime * i / count);
            await Task.Run(() => player.Run(cancellation.Token));
        }).ToArray();
        await server.Run(ArrivalTime + TimeSpan.FromSeconds(3));
        foreach (var player in players)
            player.Times.Clear();
        var watch = Stopwatch.StartNew();
        for (var i = 0; i < kills; i++)
        {
            await server.Run(TimeSpan.FromSeconds(SecondsBetweenKills));
            await server.Kill();
            await server.Start();
        }
        if (kills == 0)
            await server.Run(TimeSpan.FromSeconds(Seconds));
        var seconds = watch.Elapsed.TotalSeconds;
        var times = players.SelectMany(static player => player.Times.ToArray()).Order().ToArray();
        cancellation.Cancel();
        await Task.WhenAll(playing);
        Console.WriteLine(FormattableString.Invariant(
            $"server cpu_s {server.ProcessorSeconds:0.0} MB {server.Megabytes:0} median_ms {times[times.Length / 2]:0.0}"));
        var (rejected, lost) = (players.Sum(static player => player.Rejected), players.Sum(static player => player.Lost));
        Console.WriteLine(FormattableString.Invariant(
            $"account players {count} requests_per_s {times.Length / seconds:0} p99_ms {times[times.Length * 99 / 100]:0} refused {rejected} lost {lost}"));
    }
}
