using System.Diagnostics;
using Engine;
using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Benchmarks;

/// <summary>
/// Plays a battle in which two clients are connected to a server over UDP. Reports the amount of data, and whether both players
/// saw exactly what happened on the server. If a packet loss rate is given, reports instead how long the battle stood still on the
/// players' screens.
/// </summary>
internal static class NetworkCommand
{
    private const int TicksPerSecond = 10;
    private const int StartingGold = 3000;

    public static void Run(string[] arguments)
    {
        var (seed, loss) = ArgumentReader.Read(arguments, static reader =>
            (reader.ReadCount(1), reader.Remaining > 0 ? reader.ReadAmount(0) / 100 : (double?)null));
        var game = NetworkBattle.Load();
        if (loss != null)
        {
            PlayWithLoss(game, seed, loss.Value);
            return;
        }
        Play(game, seed + 1, report: false);
        Play(game, seed, report: true);
    }

    // The library that resends lost packets uses real time, so this battle cannot run faster than normal.
    private static void PlayWithLoss(GameData game, int seed, double loss)
    {
        LossyProxy proxy = null!;
        var strong = BotProfile.DifficultyLevel.InsanelyHard;
        using var battle = new NetworkBattle(
            game, "three_roads", seed, new ComputerPlayer(strong, 0), new ComputerPlayer(strong, 2),
            static () => new UdpTransport(), port => (proxy = new LossyProxy(port, loss)).Port);
        var programs = new List<(EngineHost Host, double Frame, double Time)> { (battle.Host, 1 / 30.0, 0) };
        programs.AddRange(battle.Players.Select(static player => (player.Host, 1 / 60.0, 0.0)));
        var watch = Stopwatch.StartNew();
        Run(() => battle.Players.TrueForAll(static player => player.Client.NetworkClock != null));
        using (battle.Host.Enter())
            battle.Room.Start(battle.Match);
        // Skips the start, when nothing moves on the players' screens yet.
        Run(() => battle.Players.TrueForAll(static player => player.ShownTick > TicksPerSecond));
        var shown = battle.Players.ConvertAll(player => (Tick: player.ShownTick, Since: watch.Elapsed));
        var gaps = new List<double>();
        Run(() =>
        {
            for (var i = 0; i < shown.Count; i++)
            {
                var tick = battle.Players[i].ShownTick;
                if (tick == shown[i].Tick)
                    continue;
                gaps.Add((watch.Elapsed - shown[i].Since).TotalMilliseconds);
                shown[i] = (tick, watch.Elapsed);
            }
            return battle.Finished;
        });
        proxy.Dispose();
        Console.WriteLine(FormattableString.Invariant(
            $"network loss {loss:0%} seconds {watch.Elapsed.TotalSeconds:0} longest_standstill_ms {gaps.Max():0} over_600_ms {gaps.Count(static gap => gap > 600)}"));

        void Run(Func<bool> condition)
        {
            while (!condition())
            {
                Thread.Sleep(2);
                var now = watch.Elapsed.TotalSeconds;
                for (var i = 0; i < programs.Count; i++)
                {
                    var (host, frame, time) = programs[i];
                    if (now - time < frame)
                        continue;
                    host.Advance(now - time);
                    programs[i] = (host, frame, now);
                }
            }
        }
    }

    private static void Play(GameData game, int seed, bool report)
    {
        var strong = BotProfile.DifficultyLevel.InsanelyHard;
        using var battle = new NetworkBattle(
            game, "three_roads", seed, new ComputerPlayer(strong, 0), new ComputerPlayer(strong, 2), static () => new UdpTransport()).Start();
        // Rich players fill the field with troops, which causes a lot of network traffic.
        foreach (var player in battle.State.Get<PlayerEntity>())
            player.AddResource(new Resource(ResourceType.Gold, StartingGold));
        var received = new List<long> { battle.Players[0].Client.ReceivedBytes };
        var (peak, computing) = (0, TimeSpan.Zero);
        while (!battle.Finished)
        {
            var start = Stopwatch.GetTimestamp();
            battle.Host.Advance(Clock.TickSize);
            computing += Stopwatch.GetElapsedTime(start);
            foreach (var player in battle.Players)
                player.Tick();
            peak = Math.Max(peak, battle.State.Count());
            received.Add(battle.Players[0].Client.ReceivedBytes);
        }
        for (var i = 0; i < 3 * TicksPerSecond; i++)
            battle.Tick();
        if (!report)
            return;

        var ticks = received.Count - 1;
        var mean = (received[^1] - received[0]) / 1000.0 / ticks * TicksPerSecond;
        var busiest = received.Skip(TicksPerSecond).Zip(received, static (now, before) => (now - before) / 1000.0).Max();
        var lost = battle.Players.Sum(player => player.Events.CountDifferences(battle.Events));
        var equal = battle.Errors.Count == 0 && battle.Players.All(player => !player.FindDifferences(battle.State).Any());
        Console.WriteLine($"{ticks / TicksPerSecond} s, at most {peak} entities, {battle.Events.Counts.Values.Sum()} attacks and deaths");
        Console.WriteLine(FormattableString.Invariant(
            $"network kB_per_s {mean:0.0} peak_kB_per_s {busiest:0.0} server_ms_per_tick {computing.TotalMilliseconds / ticks:0.00} lost_triggers {lost} equal {(equal ? "yes" : "no")}"));
    }
}
