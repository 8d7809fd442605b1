using Taloran.Benchmarks.Battles;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Benchmarks;

/// <summary>
/// An A/B test of one card, or of each card in turn. Equal bots fight with decks that only differ in this card. Each duel
/// consists of two battles, the second with swapped teams (paired test). The test ends early if the result is certain (sequential
/// test).
/// </summary>
internal static class CardsCommand
{
    // The decks are small so that each card matters.
    private const int DeckSize = 3;

    /// <summary>The number of duels on each map between two evaluations of the result.</summary>
    private const int RoundsBetweenLooks = 4;

    /// <summary>
    /// How far the win rate of a card may be from 50%, in percentage points. Small differences are normal because each card is
    /// good against different armies.
    /// </summary>
    private const double Tolerance = 5;

    /// <summary>
    /// The margin of error, in standard errors. The usual two would lead to wrong verdicts too often because the result is
    /// evaluated many times.
    /// </summary>
    private const double Certainty = 3;

    public static void Run(string[] arguments)
    {
        var game = GameData.Load();
        var cards = game.CardDataset.OfType<BuildingCardData>().Where(static card => card is not CollectorCardData && card.Selectable).ToList();
        var (duels, chosen, series) = ArgumentReader.Read(arguments, reader =>
            (reader.ReadCount(1000), reader.ReadName("card", cards.Select(static card => card.Key)), reader.ReadCount(1)));
        Console.WriteLine($"{"card",-14} {"result",-17} margin  verdict");
        if (chosen == null)
            Measure("tier 1 only", random => ChooseDecksByTier(cards, random));
        var shares = cards.Where(card => chosen == null || card.Key == chosen)
            .Select(card => Measure(card.Key, random => ChooseDecks(cards, card, random))).ToList();
        Console.WriteLine(FormattableString.Invariant($"weakest {shares.Min():0} strongest {shares.Max():0}"));

        double Measure(string name, Func<Random, (string[] With, string[] Without)> choose)
        {
            var step = RoundsBetweenLooks * game.MapDataset.UntilArena(int.MaxValue).Count();
            var scores = new List<double>();
            Result result;
            do
            {
                var seeds = Enumerable.Range((series - 1) * duels + scores.Count + 1, Math.Min(step, duels - scores.Count));
                scores.AddRange(seeds.AsParallel().AsOrdered().Select(seed => Fight(game, seed, choose(new Random(seed)))).ToList());
                result = Result.Of(scores);
            }
            while (!result.Certain && scores.Count < duels);
            Console.WriteLine(FormattableString.Invariant(
                $"{name,-14} wins {result.Share,3:0} % of {2 * scores.Count,-4} +-{result.Margin,4:0.0}  {result.Verdict}"));
            return result.Share;
        }
    }

    /// <summary>
    /// Returns two decks: one with the card, and one that has another card of the same tier instead, if there is one.
    /// </summary>
    private static (string[] With, string[] Without) ChooseDecks(List<BuildingCardData> cards, BuildingCardData card, Random random)
    {
        var others = cards.Where(other => other != card).ToArray();
        random.Shuffle(others);
        // Includes a barracks of tier 1 so that the bot can train troops early.
        var first = others.First(static other => other is BarrackCardData && other.Data.RequiredTier == Tier.Tier1);
        string[] company = [first.Key, .. others.Where(other => other != first).Take(DeckSize - 2).Select(static other => other.Key)];
        var substitute = others.Where(other => other.Data.RequiredTier == card.Data.RequiredTier && !company.Contains(other.Key)).Take(1);
        return ([.. company, card.Key], [.. company, .. substitute.Select(static other => other.Key)]);
    }

    /// <summary>Returns a deck that needs no tier upgrades, and one with a card of a higher tier.</summary>
    private static (string[] With, string[] Without) ChooseDecksByTier(List<BuildingCardData> cards, Random random)
    {
        var shuffled = cards.ToArray();
        random.Shuffle(shuffled);
        var early = shuffled.Where(static card => card.Data.RequiredTier == Tier.Tier1).Select(static card => card.Key).ToArray();
        var late = shuffled.First(static card => card.Data.RequiredTier != Tier.Tier1).Key;
        return (early[..DeckSize], [.. early[..(DeckSize - 1)], late]);
    }

    /// <summary>
    /// Plays two battles with swapped teams and returns the fraction that the first deck wins. A draw counts as half a victory.
    /// </summary>
    private static double Fight(GameData game, int seed, (string[] With, string[] Without) decks)
    {
        return (Win(decks.With, decks.Without, Team.Home) + Win(decks.Without, decks.With, Team.Visitor)) / 2;

        double Win(string[] home, string[] visitor, Team side)
        {
            using var battle = new ComputerBattle(game, BattleSetup.FromSeed(game, seed).Map, seed, Player(home), Player(visitor));
            var winner = battle.Play().Winner;
            return winner == Team.None ? 0.5 : winner == side ? 1 : 0;
        }

        static ComputerPlayer Player(string[] deck) => new(BotProfile.DifficultyLevel.Hard, 0) { Cards = deck };
    }

    /// <summary>The win rate in per cent, and its margin of error.</summary>
    private readonly record struct Result(double Share, double Margin)
    {
        private double Lead => Share - 50;

        /// <summary>Whether the result is so clear that further battles would hardly change the verdict.</summary>
        public bool Certain => Math.Abs(Lead) - Margin > Tolerance || Math.Abs(Lead) + Margin < Tolerance;

        public string Verdict => Math.Abs(Lead) <= Tolerance
            ? "as good as others"
            : $"{(Certain ? "too" : "perhaps too")} {(Lead > 0 ? "strong" : "weak")}";

        public static Result Of(List<double> scores)
        {
            var mean = scores.Average();
            var deviation = Math.Sqrt(scores.Sum(score => (score - mean) * (score - mean)) / Math.Max(1, scores.Count - 1));
            return new Result(100 * mean, 100 * Certainty * deviation / Math.Sqrt(scores.Count));
        }
    }
}
