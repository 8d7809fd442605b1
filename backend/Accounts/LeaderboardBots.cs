using System.Text;
using Taloran.Client.Metagame.Config;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Accounts;

/// <summary>Made-up players who only appear on the leaderboards, so that nobody is alone there. Each can be recreated from its id.</summary>
public sealed class LeaderboardBots(Economy economy)
{
    /// <summary>The number of bots in each country.</summary>
    public const int PerCountry = 100;

    // The score after a year with 15 battles a day, according to "benchmarks -- career 5500".
    private const double BestScore = 72_000;
    private const double WorstScore = 150;

    // Players have about this score at level 2, four times as much at level 3, and nine times as much at level 4.
    private const double SecondLevelScore = 60;
    private const int DeckSize = 6;

    private static readonly byte[] IdPrefix = [0x72, 0x69, 0x76, 0x61, 0x6c, 0x73, 0x40, 0x00];

    /// <summary>Returns the bots of a country, best first.</summary>
    public IEnumerable<Profile> GetByCountry(string locale) => Enumerable.Range(0, PerCountry).Select(place => Create(locale, place));

    /// <summary>Returns the bot with the given id, or null if the id does not belong to a bot.</summary>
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
        // On average, each score is a few percent above the next one, so that players nearly always have someone to overtake.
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
