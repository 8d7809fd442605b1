using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

public sealed class TroopData : EntityData
{
    [Authored]
    public EntityClass EntityClass { get; init; }

    /// <summary>The tier that a team needs to produce the troop.</summary>
    public Tier Tier { get; init; } = Tier.Tier1;

    /// <summary>
    /// The attributes at displayed level 1. Rarer cards start at a higher displayed level.
    /// <see cref="AttributeScaling"/> calculates the attributes for other levels.
    /// </summary>
    [Authored]
    public TroopAttributes BaseAttributes { get; init; } = new();

    /// <summary>The only classes that the troop attacks. If empty, it attacks all classes.</summary>
    public EntityClass[] ExclusiveTargets { get; init; } = [];

    public DamageClass DamageClass { get; init; }

    public Feature[] Features { get; init; } = [];

    /// <summary>The traits that the troop is effective against.</summary>
    public Feature[] CounterFeatures { get; init; } = [];

    public override IEnumerable<(string Key, string Problem)> FindMistakes() => [.. base.FindMistakes(), .. BaseAttributes.FindMistakes(DamageClass)];

    protected override bool IsValidPrefab(Template template) => template.Has<TroopEntity>();
}

public sealed record TroopAttributes : AttackerAttributes
{
    [Authored, AuthoredRange(0.1, 100)]
    public float Speed { get; init; }

    public FormationLine FormationLine { get; init; }

    [Authored, AuthoredRange(1, int.MaxValue)]
    public int MaxHealth { get; init; }

    public List<DamageModifier> DamageModifiers { get; init; } = [];

    [AuthoredRange(0, 100)]
    public float ExplosionRadius { get; init; }

    [AuthoredRange(0, int.MaxValue)]
    public int ExplosionDamage { get; init; }

    /// <summary>Returns the attributes of a card that is stronger by the given factor.</summary>
    public TroopAttributes Multiply(float factor) => this with
    {
        MaxHealth = MaxHealth.Scale(factor),
        AttackingDamage = AttackingDamage.Scale(factor),
        ExplosionDamage = ExplosionDamage.Scale(factor),
    };
}
