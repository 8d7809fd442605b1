namespace Orvalis.Platform.Metagame;

/// <summary>Identifies the player to a metagame server.</summary>
public interface IReadOnlyPlayer
{
    string Id { get; }

    string SecurityToken { get; }

    /// <summary>The first 8 characters of the ID.</summary>
    string ShortId { get; }
}

/// <inheritdoc cref="IReadOnlyPlayer"/>
public sealed record Player(string Id, string SecurityToken) : IReadOnlyPlayer
{
    public const int ShortIDLength = 8;

    public string ShortId => Id[..Math.Min(ShortIDLength, Id.Length)];

    /// <summary>Hides the token, which a record would otherwise print.</summary>
    public override string ToString() => $"Player {ShortId}";
}
