using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>
/// Makes bots of each difficulty fight bots of the next higher one and reports who won. The battles run on all cores. Each is
/// fought twice, the second time with swapped teams.
/// </summary>
internal static class LevelsCommand
{
    public static void Run(string[] arguments)
    {
        var battles = ArgumentReader.Read(arguments, static reader => reader.ReadCount(100));
        var game = GameData.Load();
        for (var weaker = BotProfile.DifficultyLevel.Easy; weaker < BotProfile.DifficultyLevel.InsanelyHard; weaker++)
        {
            var stronger = weaker + 1;
            var winners = Enumerable.Range(0, battles).AsParallel().Select(i => Fight(game, i / 2 + 1, weaker, stronger, swapped: i % 2 == 1)).ToList();
            var (won, lost) = (winners.Count(winner => winner == stronger), winners.Count(winner => winner == weaker));
            Console.WriteLine($"{stronger} beats {weaker} {won} lost {lost} draws {battles - won - lost}");
        }
    }

    private static BotProfile.DifficultyLevel? Fight(
        GameData game, int seed, BotProfile.DifficultyLevel weaker, BotProfile.DifficultyLevel stronger, bool swapped)
    {
        var (home, visitor) = swapped ? (stronger, weaker) : (weaker, stronger);
        using var battle = BattlesCommand.CreateBattle(game, seed, null, home, visitor).Play();
        return battle.Winner switch
        {
            Team.Home => home,
            Team.Visitor => visitor,
            _ => null,
        };
    }
}
