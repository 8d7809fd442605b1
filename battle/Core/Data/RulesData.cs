using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>The data of the entity that represents a team.</summary>
public sealed class PlayerData : EntityData
{
    protected override bool IsValidPrefab(Template template) => template.Has<PlayerEntity>();
}

public sealed class RefereeData : EntityData
{
    public RulesData Rules { get; init; } = null!;

    protected override bool IsValidPrefab(Template template) => template.Has<RefereeEntity>();
}

/// <summary>The rules for a type of match.</summary>
public sealed record RulesData
{
    /// <summary>Whether the match ends when its time is up.</summary>
    public bool Timeout { get; init; } = true;

    /// <summary>Whether there is fog of war, which hides what a player's team does not see.</summary>
    public bool FogOfWar { get; init; } = true;

    /// <summary>The time limit of a match, in seconds.</summary>
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int Duration { get; init; }

    /// <summary>The resources that each team starts with.</summary>
    public Resource[] Resources { get; init; } = [];

    /// <summary>The resources that each team regularly earns without buildings.</summary>
    public ResourceGeneration[] ResourceGeneration { get; init; } = [];

    /// <summary>Multipliers for resources. They are part of the data format, but battles ignore them.</summary>
    public ResourceMultiplier[] ResourceMultipliers { get; init; } = [];

    /// <summary>The maximum number of troops per team.</summary>
    [AuthoredRange(1, int.MaxValue)]
    public int SpawnCap { get; init; } = int.MaxValue;

    public TierUpgrade TierUpgrade { get; init; }
}

/// <summary>A regular income.</summary>
/// <param name="Resource">The amount of each payment.</param>
/// <param name="Duration">The time between two payments, in seconds.</param>
public readonly record struct ResourceGeneration(Resource Resource, [AuthoredRange(0.1, 1000)] float Duration);

public readonly record struct ResourceMultiplier(int Time, float Multiplier);

/// <summary>The price of researching a team's next tier, and the time that it takes in seconds.</summary>
public readonly record struct TierUpgrade(Resource Cost, [AuthoredRange(0.1, 1000)] float Duration);
