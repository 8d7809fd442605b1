using Taloran.Backend.Accounts;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Matchmaking;

/// <summary>Makes up bots that are about as strong as a player.</summary>
public sealed class Opponents(Economy economy, GameData game, Random random)
{
    private const int MinDeckSize = 5;
    private const int MaxDeckSize = 8;
    private const int ScoreSpread = 40;

    public Profile Create(Profile player)
    {
        var cards = economy.GetCards(economy.GetArena(player.Score)).ToArray();
        random.Shuffle(cards);
        // Without soldiers nobody can win.
        var deck = cards.OrderBy(card => game.CardDataset.Map[card] is BarrackCardData ? 0 : 1).Take(1).Union(cards).Take(random.Next(MinDeckSize, MaxDeckSize + 1));
        var levels = player.Deck.Select(static card => card.Level).Order().ToArray();
        return new Profile
        {
            Name = Names.CreateName(random),
            Locale = Names.CreateLocale(random),
            Score = Math.Max(0, player.Score + random.Next(-ScoreSpread, ScoreSpread + 1)),
            Level = player.Level,
            Deck = { deck.Select(card => new Profile.Types.Card { Id = card, Level = GetLevel(card, levels) }) },
        };
    }

    private int GetLevel(string card, int[] levels) =>
        Math.Min(levels.Length == 0 ? 1 : levels[random.Next(levels.Length)], economy.Config.CardCollectionConfig.GetUpgradeDataByCardKey(card)!.Length);
}
