using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Data;

public sealed class TowerData : BuildingData
{
    [Authored(Optional = true)] private Feature[] _features = [];
    [Authored(Optional = true)] private Feature[] _counterFeatures = [];

    public Tier Tier { get; init; } = Tier.Tier1;

    /// <summary>The tower's offset within its terrain, in fractions of the battlefield's size.</summary>
    public Vector3 TerrainOffset { get; init; }

    /// <summary>The construction time in whole seconds. With 0, the tower is complete immediately.</summary>
    [Authored, AuthoredRange(0, 1000)]
    public int ConstructionDuration { get; init; }

    [Authored]
    public TowerAttributes BaseAttributes { get; init; } = new();

    public DamageClass DamageClass { get; init; }

    public override Vector3? StaticOffset => Utils.WorldFromNormalizedPosition(TerrainOffset);

    public override Tier RequiredTier => Tier;

    public override Feature[] Features => _features;

    public override Feature[] CounterFeatures => _counterFeatures;

    public override IEnumerable<(string Key, string Problem)> FindMistakes() => [.. base.FindMistakes(), .. BaseAttributes.FindMistakes(DamageClass)];

    protected override bool IsValidPrefab(Template template) => template.Has<TowerEntity>();
}

[AuthoredOrder(nameof(InitialMaxHealth), nameof(MaxHealth))]
public sealed record TowerAttributes : AttackerAttributes
{
    /// <summary>The tower's maximum health when its construction starts.</summary>
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int InitialMaxHealth { get; init; }

    [Authored, AuthoredRange(1, int.MaxValue)]
    public int MaxHealth { get; init; }

    /// <summary>Returns the attributes of a card that is stronger by the given factor.</summary>
    public TowerAttributes Multiply(float factor) => this with
    {
        InitialMaxHealth = InitialMaxHealth.Scale(factor),
        MaxHealth = MaxHealth.Scale(factor),
        AttackingDamage = AttackingDamage.Scale(factor),
    };
}
