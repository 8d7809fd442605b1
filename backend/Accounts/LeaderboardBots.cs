using System.Text;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>Procedural players who only stand on the leaderboards, so that nobody ranks alone. Each can be made again from the id alone.</summary>
public sealed class LeaderboardBots(Economy economy)
{
    /// <summary>How many of them live in each country.</summary>
    public const int PerCountry = 100;

    // What a year brings somebody who fights 15 battles a day, by "benchmarks -- career 5500".
    private const double BestScore = 72_000;
    private const double WorstScore = 150;

    // Players have this many trophies at their second level, four times as many at the third, nine times at the fourth.
    private const double SecondLevelScore = 60;
    private const int DeckSize = 6;

    private static readonly byte[] IdPrefix = [0x72, 0x69, 0x76, 0x61, 0x6c, 0x73, 0x40, 0x00];

    /// <summary>The rivals of a country, the best first.</summary>
    public IEnumerable<Profile> GetByCountry(string locale) => Enumerable.Range(0, PerCountry).Select(place => Create(locale, place));

    /// <summary>The rival with an id, or null when it belongs to none.</summary>
    public Profile? Find(Guid id)
    {
        var bytes = id.ToByteArray();
        return bytes.AsSpan(0, IdPrefix.Length).SequenceEqual(IdPrefix) && bytes[^1] < PerCountry
            ? Create(Encoding.ASCII.GetString(bytes, IdPrefix.Length, 7).TrimEnd('\0'), bytes[^1])
            : null;
    }

    private Profile Create(string locale, int place)
    {
        var name = Encoding.ASCII.GetBytes(locale);
        var bytes = new byte[16];
        IdPrefix.CopyTo(bytes, 0);
        name.AsSpan(0, Math.Min(7, name.Length)).CopyTo(bytes.AsSpan(IdPrefix.Length));
        bytes[^1] = (byte)place;
        var random = new Random(name.Aggregate(place, static (seed, letter) => unchecked(seed * 31 + letter)));
        // Each has a few percent more than the next, so that there is always somebody to overtake.
        var score = (int)(WorstScore * Math.Pow(BestScore / WorstScore, (PerCountry - place - random.NextDouble()) / PerCountry));
        var level = Math.Min(1 + (int)Math.Sqrt(score / SecondLevelScore), economy.Config.PlayerConfig.GetPlayerLevel(int.MaxValue).CurrentLevel);
        var cards = economy.GetCards(economy.GetArena(score)).ToArray();
        random.Shuffle(cards);
        return new Profile
        {
            Id = new Guid(bytes).ToString(),
            Name = NameGenerator.CreateName(random),
            Locale = locale,
            Score = score,
            Level = level,
            Deck = { cards.Take(DeckSize).Select(card => new Profile.Types.Card { Id = card, Level = GetLevel(card, level) }) },
        };
    }

    private int GetLevel(string card, int level)
    {
        CardCollectionConfig config = economy.Config.CardCollectionConfig;
        return Math.Clamp(level - config.GetCardRarityById(card).BaseLevel(), 1, config.GetUpgradeDataByCardKey(card)!.Length);
    }
}
