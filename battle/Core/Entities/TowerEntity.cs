using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Entities.Mirrors;
using Taloran.Shared.Game.Entities.Serializers;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>A building that defends its terrain once its construction is complete.</summary>
public sealed class TowerEntity : BuildingEntity, IAttacker, IConstructable
{
    [SyncProperty] private readonly Property<int> _maxHealth = new();
    [SyncProperty] private readonly Property<TroopStatus> _towerStatus = new();
    [SyncProperty(typeof(DirectionMirror)), NetworkSerializer(typeof(DirectionSerializer))] private readonly Property<Vector3> _direction = new(Vector3Interpolator.Instance);
    [SyncProperty] private readonly Property<float> _constructionElapsedTime = new(FloatInterpolator.Instance);
    [SyncProperty] private readonly TriggerProperty _onFinishConstruction = new();
    [SyncProperty] private readonly TriggerProperty<uint> _onAttack = new();
    [SyncProperty] private readonly TriggerProperty<uint> _onShoot = new();

    public override int MaxHealth => _maxHealth.Value;

    public TroopStatus TowerStatus { get => _towerStatus.Value; set => _towerStatus.Value = value; }

    /// <summary>
    /// The direction in which the tower aims, or zero without a target. The base property of the same name is the direction that the
    /// building faces.
    /// </summary>
    public new Vector3 Direction { get => _direction.Value; set => _direction.Value = value; }

    public float ConstructionElapsedTime { get => _constructionElapsedTime.Value; set => _constructionElapsedTime.Value = value; }

    public ITrigger OnFinishConstruction => _onFinishConstruction;

    public ITrigger<uint> OnAttack => _onAttack;

    public ITrigger<uint> OnShoot => _onShoot;

    public TowerData Data => (TowerData)EntityData;

    /// <summary>The owner's card that was used to construct the tower.</summary>
    public TowerCard Card { get; set; } = null!;

    public TowerAttributes Attributes => Card.Attributes;

    AttackerAttributes IAttacker.Attributes => Attributes;

    /// <summary>Always empty: towers deal the same damage to all classes of targets.</summary>
    public List<DamageModifier> DamageModifiers { get; } = [];

    public ITarget? EngagementTarget { get; set; }

    public ITarget? AttackingTarget { get; set; }

    public int InitialMaxHealth => Attributes.InitialMaxHealth;

    public int MaxHealthAfterConstruction => Attributes.MaxHealth;

    public int ConstructionDuration => Data.ConstructionDuration;

    public override float FieldOfView => Attributes.FieldOfView;

    public DamageClass DamageClass => Data.DamageClass;

    public override int ConquestWeight => 1;

    public override bool AllowBypass => false;

    public bool Invading(ITarget target) => false;

    public bool CanEngage(ITarget target) => true;

    public override float Aggro(IAttacker attacker) => CombatUtils.CalculateAggro(attacker, this, baseWeight: 0);

    public void UpdateMaxHealth(int maxHealth) => _maxHealth.Value = maxHealth;

    /// <summary>Raises the health by as much as its maximum grows so that earlier damage remains.</summary>
    public void DoConstructionStep()
    {
        var progress = Math.Clamp(this.ConstructionProgress(), 0, 1);
        var newMaxHealth = (int)(InitialMaxHealth + (MaxHealthAfterConstruction - InitialMaxHealth) * progress);
        var health = Math.Min(newMaxHealth, Health + newMaxHealth - MaxHealth);
        UpdateMaxHealth(newMaxHealth);
        Health = health;
    }

    public override void ResetState()
    {
        UpdateMaxHealth(InitialMaxHealth);
        base.ResetState();
    }
}
