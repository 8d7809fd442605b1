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

    /// <summary>The tower's place within its terrain, in shares of the battlefield's size.</summary>
    public Vector3 TerrainOffset { get; init; }

    /// <summary>The whole seconds that the tower takes to be built; without any it stands at once.</summary>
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
    /// <summary>The health with which the tower begins while it is being built.</summary>
    [Authored, AuthoredRange(1, int.MaxValue)]
    public int InitialMaxHealth { get; init; }

    [Authored, AuthoredRange(1, int.MaxValue)]
    public int MaxHealth { get; init; }

    /// <summary>The attributes of a card that is stronger by a factor.</summary>
    public TowerAttributes Multiply(float factor) => this with
    {
        InitialMaxHealth = InitialMaxHealth.Scale(factor),
        MaxHealth = MaxHealth.Scale(factor),
        AttackingDamage = AttackingDamage.Scale(factor),
    };
}
