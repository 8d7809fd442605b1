namespace Taloran.Shared.Game.Model;

/// <summary>The public data of a player in a battle.</summary>
public class Profile(string name, string locale, int score, Deck deck)
{
    public string Name => name;

    /// <summary>The code of the player's region, whose flag is shown beside the name.</summary>
    public string Locale => locale;

    /// <summary>The player's trophies.</summary>
    public int Score => score;

    public Deck Deck => deck;
}
