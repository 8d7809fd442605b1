namespace Orvalis.Platform.Metagame;

/// <summary>The player as a metagame server knows them.</summary>
public interface IReadOnlyPlayer
{
    string Id { get; }

    string SecurityToken { get; }

    /// <summary>The beginning of the id, short enough to be read out.</summary>
    string ShortId { get; }
}

/// <inheritdoc cref="IReadOnlyPlayer"/>
public sealed record Player(string Id, string SecurityToken) : IReadOnlyPlayer
{
    public const int ShortIDLength = 8;

    public string ShortId => Id[..Math.Min(ShortIDLength, Id.Length)];

    /// <summary>Redacts the token, which a record would print.</summary>
    public override string ToString() => $"Player {ShortId}";
}
