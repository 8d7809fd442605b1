using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Lets people of different practice fight the bots of all levels, and says whether everybody finds an equal among them.</summary>
internal static class PeopleCommand
{
    // An equal wins about as many battles as it loses, in per cent.
    private const double MinWinsOfEqual = 30;
    private const double MaxWinsOfEqual = 70;

    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var (battles, map) = ArgumentReader.Read(arguments, reader => (reader.ReadCount(100), reader.ReadMap(game)));
        var levels = ScriptsCommand.AllLevels;
        var table = Script.People.Select(person => (person.Name, Bots: levels.Select(level => Fight(person, level)).ToArray())).ToList();
        var beginner = Fight(Script.Beginner, BotProfile.DifficultyLevel.Easy);

        ScriptsCommand.WriteTable(levels, table.Select(static row => (row.Name, row.Bots.Select(static bot => bot.Wins).ToArray())));
        for (var i = 0; i < levels.Length; i++)
            Console.WriteLine(FormattableString.Invariant($"{levels[i],-16} first building after {table.Max(row => row.Bots[i].FirstBuilding):0.0} s, first troop after {table.Max(row => row.Bots[i].FirstTroop):0.0} s"));
        var matched = table.Count(static row => row.Bots.Any(static bot => bot.Wins is >= MinWinsOfEqual and <= MaxWinsOfEqual));
        var steepest = table.Max(static row => row.Bots.Zip(row.Bots.Skip(1), static (bot, next) => next.Wins - bot.Wins).Max());
        var latest = table.SelectMany(static row => row.Bots).Append(beginner).Max(static bot => bot.FirstBuilding);
        Console.WriteLine(FormattableString.Invariant(
            $"people matched {matched} of {table.Count} steepest {steepest:0} beginner {beginner.Wins:0} latest_building {latest:0.#}"));

        BotResult Fight(Script person, BotProfile.DifficultyLevel level)
        {
            var results = Enumerable.Range(1, battles).AsParallel().Select(seed => Play(game, seed, map, person, level)).ToList();
            return new BotResult(results.Average(static end => end.Wins), results.Max(static end => end.FirstBuilding), results.Max(static end => end.FirstTroop));
        }
    }

    private static BotResult Play(GameData game, int seed, string? map, Script person, BotProfile.DifficultyLevel level)
    {
        using var battle = ScriptsCommand.CreateBattle(game, seed, map, person, level);
        var bot = ScriptsCommand.GetBotTeam(seed);
        var (firstBuilding, firstTroop) = (float.MaxValue, float.MaxValue);
        battle.State.OnAddedEntity += entity =>
        {
            if (entity is BuildingEntity { Team: var builder } && builder == bot)
                firstBuilding = Math.Min(firstBuilding, battle.Seconds);
            if (entity is TroopEntity { Team: var leader } && leader == bot)
                firstTroop = Math.Min(firstTroop, battle.Seconds);
        };
        var winner = battle.Play().Winner;
        // Who has none until the end is at least as late as that.
        return new BotResult(winner == bot ? 100 : 0, Math.Min(firstBuilding, battle.Seconds), Math.Min(firstTroop, battle.Seconds));
    }

    /// <summary>How a bot did in one or several battles.</summary>
    /// <param name="Wins">The share of battles that it won, in per cent.</param>
    /// <param name="FirstBuilding">Seconds until it had its first building, at the latest.</param>
    /// <param name="FirstTroop">Seconds until it had its first troop, at the latest.</param>
    private readonly record struct BotResult(double Wins, float FirstBuilding, float FirstTroop);
}
