using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Factory;

/// <summary>Creates the profiles of players and bots.</summary>
public sealed class ProfileFactory(CardFactory cardFactory)
{
    /// <summary>The maximum difference between a bot's random score and the base score.</summary>
    public const int BotScoreSpread = 40;

    private static readonly UniformRange ScoreSpread = new() { Min = -BotScoreSpread, Max = BotScoreSpread };

    public Profile CreatePlayer(string name, string locale, int score, Deck deck) => new(name, locale, score, deck);

    /// <param name="level">The player's level, which is also the level of the castle and the collectors.</param>
    public Profile CreatePlayer(string name, string locale, int score, int level, IEnumerable<CardKey> cards) =>
        CreatePlayer(name, locale, score, cardFactory.CreateDeck(level, cards));

    public BotProfile CreateBot(string name, string locale, int score, BotProfile.DifficultyLevel difficulty, Deck deck) =>
        new(name, locale, score, deck, difficulty);

    /// <summary>Creates a bot with a random score near the base score.</summary>
    public BotProfile CreateBot(string name, string locale, int baseScore, Deck deck, BotProfile.DifficultyLevel difficulty) =>
        CreateBot(name, locale, Math.Max(0, baseScore + ScoreSpread.RandomUniform()), difficulty, deck);

    /// <summary>Creates a bot with a random score near the base score.</summary>
    /// <param name="level">The level of the castle and the collectors.</param>
    public BotProfile CreateBot(
        string name, string locale, int baseScore, int level, IEnumerable<CardKey> cards, BotProfile.DifficultyLevel difficulty) =>
        CreateBot(name, locale, baseScore, cardFactory.CreateDeck(level, cards), difficulty);
}
