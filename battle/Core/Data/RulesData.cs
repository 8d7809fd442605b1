using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>What an entity that plays for a side is made from.</summary>
public sealed class PlayerData : EntityData
{
    protected override bool IsValidPrefab(Template template) => template.Has<PlayerEntity>();
}

public sealed class RefereeData : EntityData
{
    public RulesData Rules { get; init; } = null!;

    protected override bool IsValidPrefab(Template template) => template.Has<RefereeEntity>();
}

/// <summary>The rules of one kind of match.</summary>
public sealed record RulesData
{
    /// <summary>Whether the match ends when its time is over.</summary>
    public bool Timeout { get; init; } = true;

    /// <summary>Fog of war: whether sides see only what is near their own.</summary>
    public bool FogOfWar { get; init; } = true;

    /// <summary>The seconds that a match may take.</summary>
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int Duration { get; init; }

    /// <summary>What each side starts with.</summary>
    public Resource[] Resources { get; init; } = [];

    /// <summary>What each side earns without buildings.</summary>
    public ResourceGeneration[] ResourceGeneration { get; init; } = [];

    /// <summary>By how much resources are multiplied from certain moments on. Authors keep it here; battles do not act on it.</summary>
    public ResourceMultiplier[] ResourceMultipliers { get; init; } = [];

    /// <summary>How many troops a side may have.</summary>
    [AuthoredRange(1, int.MaxValue)]
    public int SpawnCap { get; init; } = int.MaxValue;

    public TierUpgrade TierUpgrade { get; init; }
}

/// <summary>An amount that is earned again and again.</summary>
/// <param name="Resource">What each payment brings.</param>
/// <param name="Duration">The seconds from one payment to the next.</param>
public readonly record struct ResourceGeneration(Resource Resource, [AuthoredRange(0.1, 1000)] float Duration);

/// <param name="Time">The second of the match from which it holds.</param>
public readonly record struct ResourceMultiplier(int Time, float Multiplier);

/// <summary>The price and the seconds of a side's research of its next tier.</summary>
public readonly record struct TierUpgrade(Resource Cost, [AuthoredRange(0.1, 1000)] float Duration);
