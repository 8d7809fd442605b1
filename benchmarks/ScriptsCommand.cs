using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Lets people with simple plans fight the bots of all levels, and says how many of their battles the bots win, and how soon one was lost.</summary>
internal static class ScriptsCommand
{
    public static readonly BotProfile.DifficultyLevel[] AllLevels = [.. Enum.GetValues<BotProfile.DifficultyLevel>().Where(static level => level >= 0)];

    // Here some of the land that one begins with lies only three terrains from the enemy's castle.
    private static readonly string[] ShortLayouts = ["TwinFordsLayout", "LanesLayout"];

    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var (battles, map, levels) = ArgumentReader.Read(arguments, reader => (reader.ReadCount(100), reader.ReadMap(game), reader.ReadLevel() is { } level ? [level] : AllLevels));
        var fastest = float.MaxValue;
        var table = Script.FastPlans.Select(script => (script.Name, Wins: levels.Select(level => Fight(script, level, map)).ToArray())).ToList();
        WriteTable(levels, table);
        if (map == null)
        {
            Console.WriteLine($"{Script.SiegeFromHome.Name} on short roads:");
            WriteTable(levels, ShortLayouts.Select(layout => game.MapDataset.First(map => map.Layout.Name == layout).Key)
                .Select(map => (map, levels.Select(level => Fight(Script.SiegeFromHome, level, map)).ToArray())));
        }
        WriteTable([BotProfile.DifficultyLevel.Easy], new[] { Script.Beginner, Script.Idler }.Select(script => (script.Name, (double[])[Fight(script, BotProfile.DifficultyLevel.Easy, map)])));
        // Servers believe in no victory that comes much sooner.
        Console.WriteLine($"fastest victory over a bot: {fastest:0} s");
        // The bots are judged by the plan that does best against each level.
        Console.WriteLine($"scripts {string.Join(" ", levels.Select((level, i) => $"{ToSnakeCase(level)} {table.Min(row => row.Wins[i]):0}"))}");

        // The share of battles in per cent that the bot wins.
        double Fight(Script script, BotProfile.DifficultyLevel level, string? map)
        {
            var results = Enumerable.Range(1, battles).AsParallel().Select(seed => Play(game, seed, map, script, level)).ToList();
            fastest = results.Where(static end => end.BotWins == false).Select(static end => end.Seconds).Append(fastest).Min();
            return 100.0 * results.Count(static end => end.BotWins == true) / battles;
        }
    }

    /// <summary>Tells which share of their battles the bots of some levels win against whom.</summary>
    public static void WriteTable(BotProfile.DifficultyLevel[] levels, IEnumerable<(string Name, double[] Wins)> rows)
    {
        Console.WriteLine($"{"% won by",-16} {string.Join(" ", levels)}");
        foreach (var (name, wins) in rows)
            Console.WriteLine($"{name,-16} {string.Join(" ", levels.Zip(wins, static (level, share) => $"{share:0}".PadLeft($"{level}".Length)))}");
    }

    /// <summary>Whether the bot wins, or null for a draw, and how long it took.</summary>
    private static (bool? BotWins, float Seconds) Play(GameData game, int seed, string? map, Script script, BotProfile.DifficultyLevel level)
    {
        using var battle = CreateBattle(game, seed, map, script, level);
        var winner = battle.Play().Winner;
        return (winner == Team.None ? null : winner == GetBotTeam(seed), battle.Seconds);
    }

    /// <summary>The side that the bot has in the battle that belongs to a seed.</summary>
    public static Team GetBotTeam(int seed) => seed % 2 == 1 ? Team.Home : Team.Visitor;

    /// <summary>Sets up the battle that belongs to a seed.</summary>
    public static ComputerBattle CreateBattle(GameData game, int seed, string? map, Script script, BotProfile.DifficultyLevel level)
    {
        // Both sides of a field are fought from with the same decks.
        var setup = BattleSetup.FromSeed(game, seed / 2, map);
        var (person, bot) = (new ComputerPlayer(level, script.Deck, script), new ComputerPlayer(level, setup.HomeDeck));
        return GetBotTeam(seed) == Team.Home ? new ComputerBattle(game, setup.Map, seed, bot, person) : new ComputerBattle(game, setup.Map, seed, person, bot);
    }

    private static string ToSnakeCase(BotProfile.DifficultyLevel level) =>
        string.Concat(level.ToString().Select(static (letter, i) => i > 0 && char.IsUpper(letter) ? $"_{letter}" : letter.ToString())).ToLowerInvariant();
}
