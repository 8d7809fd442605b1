using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Entities.Mirrors;
using Taloran.Shared.Game.Entities.Serializers;
using Taloran.Shared.Game.Networking;

namespace Taloran.Shared.Game.Entities;

public sealed class ProjectileEntity : Entity, IPositionable
{
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _team = new();
    [SyncProperty(typeof(PositionMirror)), NetworkSerializer(typeof(PositionSerializer))] private readonly Property<Vector3> _position = new(Vector3Interpolator.Instance);
    [SyncProperty(typeof(DirectionMirror)), NetworkSerializer(typeof(DirectionSerializer))] private readonly Property<Vector3> _direction = new(Vector3Interpolator.Instance);
    [SyncProperty] private readonly Property<int> _attackingDamage = new();
    [SyncProperty] private readonly Property<uint> _targetId = new();
    [SyncProperty] private readonly TriggerProperty _onShooted = new();
    [SyncProperty] private readonly TriggerProperty<uint> _onHitTarget = new();

    /// <summary>The team of the attacker that fired the projectile.</summary>
    public Team Team { get => _team.Value; set => _team.Value = value; }

    public Vector3 Position { get => _position.Value; set => _position.Value = value; }

    public Vector3 Direction { get => _direction.Value; set => _direction.Value = value; }

    public int AttackingDamage { get => _attackingDamage.Value; set => _attackingDamage.Value = value; }

    public uint TargetId { get => _targetId.Value; set => _targetId.Value = value; }

    public ITrigger OnShooted => _onShooted;

    /// <summary>Fires for each target that is damaged, with the target's id.</summary>
    public ITrigger<uint> OnHitTarget => _onHitTarget;

    /// <summary>The damage modifiers of the attacker that fired the projectile.</summary>
    public List<DamageModifier> DamageModifiers { get; set; } = [];

    public Vector3 CurrentSpeed { get; set; }

    public ProjectileData Data => (ProjectileData)EntityData;

    public float Speed => Data.Speed;

    public float MaxDistance => Data.MaxDistance;

    /// <summary>The projectile disappears after this many seconds, even if it has not reached <see cref="MaxDistance"/>.</summary>
    public int TimeToLive => Data.TimeToLive;

    protected override void OnInitialized() => BindObjectPosition(_position);
}
