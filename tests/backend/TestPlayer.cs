using Taloran.Backend.Accounts;
using Taloran.Client.Metagame.Config;

namespace Taloran.Backend.Tests;

/// <summary>A player with a simulated clock.</summary>
internal sealed class TestPlayer
{
    public static readonly Economy Economy = new(DocumentStore.Load(TestServer.Game.Value));

    private readonly Random _random = new(7);
    private readonly HashSet<string> _unsupportedCards;

    /// <param name="unsupportedCards">Cards that the player's client cannot show.</param>
    public TestPlayer(params string[] unsupportedCards)
    {
        _unsupportedCards = [.. unsupportedCards];
        Account.Create(Record, Guid.NewGuid().ToString(), "DE", Economy, _random, Now, _unsupportedCards);
    }

    public static ConfigCollection Config => Economy.Config;

    public AccountRecord Record { get; } = new();

    public long Now { get; private set; } = 1_800_000_000;

    /// <summary>The account. Each access opens it again, as a new request would.</summary>
    public Account Account
    {
        get
        {
            var account = Account.Open(Record, Economy, _random, Now);
            account.UnsupportedCards = _unsupportedCards;
            return account;
        }
    }

    public int Soft => Record.State.Player.Soft;

    public int Hard => Record.State.Player.Hard;

    public void Wait(double hours) => Now += (long)(hours * 3600);

    public int CountChests(string category) => Account.State.Chests.Count(chest => chest.Category == category);
}
