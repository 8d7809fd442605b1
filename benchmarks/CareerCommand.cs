using System.Diagnostics;
using Engine;
using Engine.Content;
using Taloran.Benchmarks.Career;
using Taloran.Client.App;
using Taloran.Shared.Game.Data;

namespace Taloran.Benchmarks;

/// <summary>
/// Simulates a player's progress over many battles with real servers, which can be killed occasionally. Reports the progress of each day.
/// </summary>
internal static class CareerCommand
{
    private const int BattlesPerSession = 3;

    // The number of battles in the first session if the player has several sessions a day. New players play for longer.
    private const int FirstSession = 20;

    // The second and third week, as days counted from 0. This is when players decide whether to keep playing.
    private static readonly Range LaterDays = 7..21;

    // When the player has time to play, in hours after 8 a.m.
    private static readonly int[] Sessions = [0, 4, 8, 11, 14];

    public static void Run(string[] arguments)
    {
        var (battles, killChance, seed, perDay) = ArgumentReader.Read(arguments, static reader =>
            (reader.ReadCount(300), reader.ReadAmount(0), (int)reader.ReadAmount(0), reader.ReadCount(Sessions.Length * BattlesPerSession)));
        // Players with fewer battles per day skip the earliest sessions.
        var sessions = Sessions.TakeLast((perDay + BattlesPerSession - 1) / BattlesPerSession).ToArray();
        var library = ContentLibrary.Load(
            ContentFolder.Path, ["battle", "client", "presentation", "screens"], typeof(AppDelegate).Assembly, typeof(GameData).Assembly);
        var watch = Stopwatch.StartNew();
        using var device = new CareerDevice(library, killChance, seed);
        var player = new CareerPlayer(device, seed);
        var (caches, start) = (device.Session.Caches, device.Now);
        var (days, stuck, early, upgrades) = (0, 0, 0, new List<int>());
        for (var left = battles; left > 0; days++)
        {
            var (opened, upgraded, bought, won, before) = (player.Opened, player.Upgraded, player.Bought, player.Won, left);
            foreach (var hour in days == 0 ? sessions[^1..] : sessions)
            {
                if (start.AddDays(days).AddHours(hour) - device.Now is var pause && pause > TimeSpan.Zero)
                    device.Advance(pause);
                device.Reconnect();
                var sessionBattles = Math.Min(left, days == 0 && sessions.Length > 1 ? FirstSession : BattlesPerSession);
                player.Play(sessionBattles);
                left -= sessionBattles;
                device.CompareWithServers();
            }
            if (days == 0)
                early = player.RewardingBattles;
            upgrades.Add(player.Upgraded - upgraded);
            if (player.Opened == opened)
                stuck++;
            Console.WriteLine(
                $"day {days + 1} won {player.Won - won} of {before - left} opened {player.Opened - opened} upgraded {player.Upgraded - upgraded} bought {player.Bought - bought} score {caches.PlayerCache.Score} level {caches.PlayerCache.Level} coins {caches.PlayerCache.Soft} gems {caches.PlayerCache.Hard}");
        }
        foreach (var error in device.Errors)
            Console.WriteLine(error);
        var (state, cards) = (caches.PlayerCache, caches.CollectionCache.Collection);
        Console.WriteLine(FormattableString.Invariant(
            $"career battles {battles} days {days} arena {state.Arena} score {state.Score} level {state.Level} cards {cards.Count} mean_level {cards.Average(static card => card.Level):0.0} coins {state.Soft} gems {state.Hard} kills {device.Kills} stuck {stuck} errors {device.Errors.Count} seconds {watch.Elapsed.TotalSeconds:0} early {early} later {upgrades.Take(LaterDays).Sum()}"));
    }
}
