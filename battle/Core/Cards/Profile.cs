namespace Taloran.Shared.Game.Model;

/// <summary>A player's public data in a battle.</summary>
public class Profile(string name, string locale, int score, Deck deck)
{
    public string Name => name;

    /// <summary>The player's region code. The region's flag is shown next to the name.</summary>
    public string Locale => locale;

    /// <summary>The number of trophies.</summary>
    public int Score => score;

    public Deck Deck => deck;
}
