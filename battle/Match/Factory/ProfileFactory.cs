using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Factory;

/// <summary>Describes players and bots to a match.</summary>
public sealed class ProfileFactory(CardFactory cardFactory)
{
    /// <summary>By how much a bot's score lies above or below the one it was described with.</summary>
    public const int BotScoreSpread = 40;

    private static readonly UniformRange ScoreSpread = new() { Min = -BotScoreSpread, Max = BotScoreSpread };

    public Profile CreatePlayer(string name, string locale, int score, Deck deck) => new(name, locale, score, deck);

    /// <param name="level">The player's own level, which the castle and the collectors have.</param>
    public Profile CreatePlayer(string name, string locale, int score, int level, IEnumerable<CardKey> cards) =>
        CreatePlayer(name, locale, score, cardFactory.CreateDeck(level, cards));

    public BotProfile CreateBot(string name, string locale, int score, BotProfile.DifficultyLevel difficulty, Deck deck) =>
        new(name, locale, score, deck, difficulty);

    /// <summary>A bot whose score lies near the base score.</summary>
    public BotProfile CreateBot(string name, string locale, int baseScore, Deck deck, BotProfile.DifficultyLevel difficulty) =>
        CreateBot(name, locale, Math.Max(0, baseScore + ScoreSpread.RandomUniform()), difficulty, deck);

    /// <summary>A bot whose score lies near the base score.</summary>
    /// <param name="level">The level of the bot's castle and collectors.</param>
    public BotProfile CreateBot(
        string name, string locale, int baseScore, int level, IEnumerable<CardKey> cards, BotProfile.DifficultyLevel difficulty) =>
        CreateBot(name, locale, baseScore, cardFactory.CreateDeck(level, cards), difficulty);
}
