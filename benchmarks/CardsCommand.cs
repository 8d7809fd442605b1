using Engine;
using Engine.Content;
using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>Lets equal bots fight with random decks and says how often each card is on the winner's side.</summary>
internal static class CardsCommand
{
    private const int DeckSize = 6;

    public static void Run(string[] arguments)
    {
        var battles = arguments.Length > 0 ? int.Parse(arguments[0]) : 1000;
        var game = new GameData(ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly));
        var cards = game.CardDataset.OfType<BuildingCardData>().Where(static card => card is not CollectorCardData).ToList();
        var early = cards.Where(static card => card.Data.RequiredTier == Tier.Tier1).Select(static card => card.Key).ToHashSet();
        var results = Enumerable.Range(1, battles).AsParallel().SelectMany(seed => Fight(game, cards, early, seed)).ToList();
        foreach (var card in cards)
            Report(card.Key, results.Where(result => result.Deck.Contains(card.Key)));
        Report("tier 1 only", results.Where(result => result.Deck.All(early.Contains)));
    }

    private static IEnumerable<(string[] Deck, bool Won)> Fight(GameData game, List<BuildingCardData> cards, HashSet<string> early, int seed)
    {
        var random = new Random(seed);
        // Every fourth deck does without research.
        var (home, visitor) = (Choose(seed % 4 == 0), Choose(seed % 4 == 2));
        using var battle = new ComputerBattle(game, Draw.Of(game, seed).Map, seed, Player(home), Player(visitor));
        var winner = battle.Play().Winner;
        return winner == Team.None ? [] : [(home, winner == Team.Home), (visitor, winner == Team.Visitor)];

        string[] Choose(bool simple)
        {
            var choice = cards.Select(static card => card.Key).Where(key => !simple || early.Contains(key)).ToArray();
            random.Shuffle(choice);
            return choice[..Math.Min(DeckSize, choice.Length)];
        }

        static ComputerPlayer Player(string[] deck) => new(BotProfile.DifficultyLevel.Hard, 0) { Cards = deck };
    }

    private static void Report(string name, IEnumerable<(string[] Deck, bool Won)> results)
    {
        var list = results.ToList();
        Console.WriteLine($"{name,-14} wins {100.0 * list.Count(static result => result.Won) / list.Count,3:0} % of {list.Count}");
    }
}
