using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Reward = Taloran.Shared.Protos.Reward;

namespace Taloran.Server.Model;

/// <summary>A player who may take part in a battle, with the token that admits them.</summary>
public sealed record Player
{
    /// <summary>Proves who joins; it never belongs into a log.</summary>
    public string MatchToken { get; } = Guid.NewGuid().ToString();

    public required string Id { get; init; }

    public required string Name { get; init; }

    public required string Locale { get; init; }

    public required int Score { get; init; }

    public required int Level { get; init; }

    public required IReadOnlyList<CardKey> Cards { get; init; }

    public required Team Team { get; init; }

    /// <summary>What each outcome brings the player.</summary>
    public required Reward? Reward { get; init; }

    /// <summary>What a quick victory brings instead.</summary>
    public required Reward? QuickReward { get; init; }

    // Hides the token, which a record would print with everything else.
    public override string ToString() => $"{Name} ({Team})";
}
