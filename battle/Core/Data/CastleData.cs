/*
 * Holds the authored values of a team's castle and its walls: health and sight for the castle, an
 * attack for the walls. Each attributes record has a Multiply that returns a scaled copy, so the
 * base values stay intact and can be scaled again for another level.
 */
using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Data;

public sealed class CastleData : EntityData
{
    [Authored]
    public CastleAttributes BaseAttributes { get; init; } = new();

    protected override bool IsValidPrefab(Template template) => template.Has<CastleEntity>();
}

public sealed record CastleAttributes
{
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int MaxHealth { get; init; }

    [Authored, AuthoredRange(0, 100)]
    public float FieldOfView { get; init; }

    /// <summary>Returns the attributes of a card that is stronger by the given factor.</summary>
    public CastleAttributes Multiply(float factor) => this with { MaxHealth = MaxHealth.Scale(factor) };
}

public sealed class CastleWallData : EntityData
{
    [Authored]
    public CastleWallAttributes BaseAttributes { get; init; } = new();

    public DamageClass DamageClass { get; init; }

    /// <summary>
    /// The attributes do not know the damage class, so it is passed to their check.
    /// </summary>
    public override IEnumerable<(string Key, string Problem)> FindMistakes() => [.. base.FindMistakes(), .. BaseAttributes.FindMistakes(DamageClass)];

    protected override bool IsValidPrefab(Template template) => template.Has<CastleWallEntity>();
}

/// <summary>
/// Multiply changes only the damage: with a factor of 1.1, 15 becomes 16, because 16.5 is rounded
/// down.
/// </summary>
public sealed record CastleWallAttributes : AttackerAttributes
{
    /// <summary>Returns the attributes of a card that is stronger by the given factor.</summary>
    public CastleWallAttributes Multiply(float factor) => this with { AttackingDamage = AttackingDamage.Scale(factor) };
}
