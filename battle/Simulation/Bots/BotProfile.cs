namespace Taloran.Shared.Game.Model;

public sealed class BotProfile(string name, string locale, int score, Deck deck, BotProfile.DifficultyLevel level)
    : Profile(name, locale, score, deck)
{
    public enum DifficultyLevel
    {
        Null = -1,
        Easy,
        Medium,
        Hard,
        VeryHard,
        InsanelyHard,
    }

    public DifficultyLevel Level => level;
}
