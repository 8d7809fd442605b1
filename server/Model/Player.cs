using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;
using Reward = Taloran.Shared.Protos.Reward;

namespace Taloran.Server.Model;

/// <summary>A player who may join a battle.</summary>
public sealed record Player
{
    /// <summary>Proves the player's identity. Do not log it.</summary>
    public string MatchToken { get; } = Guid.NewGuid().ToString();

    public required string Id { get; init; }

    public required string Name { get; init; }

    public required string Locale { get; init; }

    public required int Score { get; init; }

    public required int Level { get; init; }

    public required IReadOnlyList<CardKey> Cards { get; init; }

    public required Team Team { get; init; }

    /// <summary>What the player gets for each outcome.</summary>
    public required Reward? Reward { get; init; }

    /// <summary>What the player gets instead for a quick victory.</summary>
    public required Reward? QuickReward { get; init; }

    // Hides the token, which a record would print together with everything else.
    public override string ToString() => $"{Name} ({Team})";
}
