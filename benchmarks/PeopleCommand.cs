using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>
/// Makes players of different skill fight bots of all difficulties and reports how many of the players find an equal bot.
/// </summary>
internal static class PeopleCommand
{
    // The range of win rates for an equal bot, in per cent.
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
        {
            var (building, troop) = (table.Max(row => row.Bots[i].FirstBuilding), table.Max(row => row.Bots[i].FirstTroop));
            Console.WriteLine(FormattableString.Invariant($"{levels[i],-16} first building after {building:0.0} s, first troop after {troop:0.0} s"));
        }
        var matched = table.Count(static row => row.Bots.Any(static bot => bot.Wins is >= MinWinsOfEqual and <= MaxWinsOfEqual));
        var steepest = table.Max(static row => row.Bots.Zip(row.Bots.Skip(1), static (bot, next) => next.Wins - bot.Wins).Max());
        var latest = table.SelectMany(static row => row.Bots).Append(beginner).Max(static bot => bot.FirstBuilding);
        Console.WriteLine(FormattableString.Invariant(
            $"people matched {matched} of {table.Count} steepest {steepest:0} beginner {beginner.Wins:0} latest_building {latest:0.#}"));

        BotResult Fight(Script person, BotProfile.DifficultyLevel level)
        {
            var results = Enumerable.Range(1, battles).AsParallel().Select(seed => Play(game, seed, map, person, level)).ToList();
            return new BotResult(
                results.Average(static result => result.Wins),
                results.Max(static result => result.FirstBuilding),
                results.Max(static result => result.FirstTroop));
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
        // A bot that never built or trained anything counts as if it had done so at the end of the battle.
        return new BotResult(winner == bot ? 100 : 0, Math.Min(firstBuilding, battle.Seconds), Math.Min(firstTroop, battle.Seconds));
    }

    /// <summary>A bot's result in one or more battles.</summary>
    /// <param name="Wins">The bot's win rate in per cent.</param>
    /// <param name="FirstBuilding">The longest time until the bot's first building, in seconds.</param>
    /// <param name="FirstTroop">The longest time until the bot's first troop, in seconds.</param>
    private readonly record struct BotResult(double Wins, float FirstBuilding, float FirstTroop);
}
