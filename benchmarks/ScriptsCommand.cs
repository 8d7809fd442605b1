using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Makes players with simple plans fight bots. Reports the bots' win rates and their fastest defeat.</summary>
internal static class ScriptsCommand
{
    public static readonly BotProfile.DifficultyLevel[] AllLevels = [.. Enum.GetValues<BotProfile.DifficultyLevel>().Where(static level => level >= 0)];

    // In these layouts, players start with terrains that are only two roads from the enemy's castle.
    private static readonly string[] ShortLayouts = ["TwinFordsLayout", "LanesLayout"];

    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var (battles, map, levels) = ArgumentReader.Read(arguments, reader =>
            (reader.ReadCount(100), reader.ReadMap(game), reader.ReadLevel() is { } level ? [level] : AllLevels));
        var fastest = float.MaxValue;
        var table = Script.FastPlans.Select(script => (script.Name, Wins: levels.Select(level => Fight(script, level, map)).ToArray())).ToList();
        WriteTable(levels, table);
        if (map == null)
        {
            Console.WriteLine($"{Script.SiegeFromHome.Name} on short roads:");
            WriteTable(levels, ShortLayouts.Select(layout => game.MapDataset.First(map => map.Layout.Name == layout).Key)
                .Select(map => (map, levels.Select(level => Fight(Script.SiegeFromHome, level, map)).ToArray())));
        }
        WriteTable(
            [BotProfile.DifficultyLevel.Easy],
            new[] { Script.Beginner, Script.Idler }.Select(script => (script.Name, (double[])[Fight(script, BotProfile.DifficultyLevel.Easy, map)])));
        // The servers reject a victory over a bot in less than 40 seconds.
        Console.WriteLine($"fastest victory over a bot: {fastest:0} s");
        // Each difficulty is judged by the plan that is most successful against it.
        Console.WriteLine($"scripts {string.Join(" ", levels.Select((level, i) => $"{ToSnakeCase(level)} {table.Min(row => row.Wins[i]):0}"))}");

        // Returns the bot's win rate in per cent.
        double Fight(Script script, BotProfile.DifficultyLevel level, string? map)
        {
            var results = Enumerable.Range(1, battles).AsParallel().Select(seed => Play(game, seed, map, script, level)).ToList();
            fastest = results.Where(static result => result.BotWins == false).Select(static result => result.Seconds).Append(fastest).Min();
            return 100.0 * results.Count(static result => result.BotWins == true) / battles;
        }
    }

    /// <summary>Prints a table of the bots' win rates, with one column for each difficulty.</summary>
    public static void WriteTable(BotProfile.DifficultyLevel[] levels, IEnumerable<(string Name, double[] Wins)> rows)
    {
        Console.WriteLine($"{"% won by",-16} {string.Join(" ", levels)}");
        foreach (var (name, wins) in rows)
            Console.WriteLine($"{name,-16} {string.Join(" ", levels.Zip(wins, static (level, share) => $"{share:0}".PadLeft($"{level}".Length)))}");
    }

    /// <summary>Returns whether the bot won (null for a draw) and how long the battle took.</summary>
    private static (bool? BotWins, float Seconds) Play(GameData game, int seed, string? map, Script script, BotProfile.DifficultyLevel level)
    {
        using var battle = CreateBattle(game, seed, map, script, level);
        var winner = battle.Play().Winner;
        return (winner == Team.None ? null : winner == GetBotTeam(seed), battle.Seconds);
    }

    /// <summary>Returns which team the bot plays for in the battle with the given seed.</summary>
    public static Team GetBotTeam(int seed) => seed % 2 == 1 ? Team.Home : Team.Visitor;

    public static ComputerBattle CreateBattle(GameData game, int seed, string? map, Script script, BotProfile.DifficultyLevel level)
    {
        // Seeds 2 and 3, for example, use the same map and decks, but with swapped teams.
        var setup = BattleSetup.FromSeed(game, seed / 2, map);
        var (person, bot) = (new ComputerPlayer(level, script.Deck, script), new ComputerPlayer(level, setup.HomeDeck));
        return GetBotTeam(seed) == Team.Home ? new ComputerBattle(game, setup.Map, seed, bot, person) : new ComputerBattle(game, setup.Map, seed, person, bot);
    }

    private static string ToSnakeCase(BotProfile.DifficultyLevel level) =>
        string.Concat(level.ToString().Select(static (letter, i) => i > 0 && char.IsUpper(letter) ? $"_{letter}" : letter.ToString())).ToLowerInvariant();
}
