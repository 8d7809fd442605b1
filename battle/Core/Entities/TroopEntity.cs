/*
 * Holds the state of one troop and answers the questions that movement, combat and conquest ask
 * about it. Synced properties carry what is shared over the network, while targets, speed,
 * attackers and group are plain members. Combat values come from Attributes, which is filled by
 * assigning Card, so Card must be set before ResetState or any of those values is read. ResetState
 * then gives the troop full health and its normal speed, and OnInitialized ties its position to
 * the scene object and its group membership to its life in the state.
 */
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

/// <summary>A single unit that marches with its group, fights and conquers terrains.</summary>
public sealed class TroopEntity : Entity, IMovable, INavigable, IAttacker, IConqueror, IHasVisibility, IExplosible
{
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _team = new();
    /// <summary>
    /// Position and direction get an interpolator because they change gradually. Health, status and
    /// waypoints have none and change in steps.
    /// </summary>
    [SyncProperty(typeof(PositionMirror)), NetworkSerializer(typeof(PositionSerializer))] private readonly Property<Vector3> _position = new(Vector3Interpolator.Instance);
    [SyncProperty] private readonly Property<int> _health = new();
    [SyncProperty] private readonly Property<TroopStatus> _troopStatus = new();
    [SyncProperty(typeof(DirectionMirror)), NetworkSerializer(typeof(DirectionSerializer))] private readonly Property<Vector3> _direction = new(Vector3Interpolator.Instance);
    [SyncProperty(typeof(NullablePositionMirror))] private readonly Property<Vector3?> _previousWaypoint = new();
    [SyncProperty(typeof(NullablePositionMirror))] private readonly Property<Vector3?> _nextWaypoint = new();
    [SyncProperty(typeof(VisibilityMirror))] private readonly Property<byte> _visibilityMask = new();
    [SyncProperty] private readonly TriggerProperty _onHit = new();
    [SyncProperty] private readonly TriggerProperty _onExplosion = new();
    [SyncProperty] private readonly TriggerProperty<uint> _onAttack = new();
    [SyncProperty] private readonly TriggerProperty<uint> _onShoot = new();

    public Team Team { get => _team.Value; set => _team.Value = value; }

    public Vector3 Position { get => _position.Value; set => _position.Value = value; }

    public int Health { get => _health.Value; set => _health.Value = value; }

    public TroopStatus TroopStatus { get => _troopStatus.Value; set => _troopStatus.Value = value; }

    /// <summary>The direction that the troop faces, or zero while it is idle.</summary>
    public Vector3 Direction { get => _direction.Value; set => _direction.Value = value; }

    public Vector3? PreviousWaypoint { get => _previousWaypoint.Value; set => _previousWaypoint.Value = value; }

    public Vector3? NextWaypoint { get => _nextWaypoint.Value; set => _nextWaypoint.Value = value; }

    public byte VisibilityMask { get => _visibilityMask.Value; set => _visibilityMask.Value = value; }

    public ITrigger OnHit => _onHit;

    public ITrigger OnExplosion => _onExplosion;

    public ITrigger<uint> OnAttack => _onAttack;

    public ITrigger<uint> OnShoot => _onShoot;

    /// <summary>
    /// The cast throws if the entity was created with data of another type.
    /// </summary>
    public TroopData Data => (TroopData)EntityData;

    /// <summary>The owner's card for this troop, which determines its attributes.</summary>
    public BarrackCard Card
    {
        get;
        set
        {
            field = value;
            // Keeps Attributes in step with the card. Health and Speed are not touched, so after a
            // change of card they keep their old values until ResetState runs.
            Attributes = value.TroopAttributes;
        }
    } = null!;

    public TroopAttributes Attributes { get; private set; } = null!;

    /// <summary>
    /// Code that knows only IAttacker gets the general attributes, while code that holds a
    /// TroopEntity gets the more specific type from the public property.
    /// </summary>
    AttackerAttributes IAttacker.Attributes => Attributes;

    /// <summary>
    /// The current speed, which may differ from OriginalSpeed. ResetState sets it back to that
    /// value.
    /// </summary>
    public float Speed { get; set; }

    public Vector3 Velocity { get; set; }

    // Preallocated because almost every troop needs this capacity at some point.
    public LiveSet<IEntity> CurrentView { get; } = new(capacity: 16);

    public LiveSet<IAttacker> Attackers { get; } = new(capacity: 4);

    public PerTeam<int> VisibleCount { get; } = new();

    public ITarget? EngagementTarget { get; set; }

    public ITarget? AttackingTarget { get; set; }

    public List<int> ScheduledDamage { get; } = new(capacity: 4);

    /// <summary>The terrain or marching group that the troop belongs to. Only <see cref="GroupExtensions"/> changes it.</summary>
    public IGroup? Group { get; internal set; }

    public int MaxHealth => Attributes.MaxHealth;

    public float OriginalSpeed => Attributes.Speed;

    public float FieldOfView => Attributes.FieldOfView;

    public FormationLine FormationLine => Attributes.FormationLine;

    public List<DamageModifier> DamageModifiers => Attributes.DamageModifiers;

    public float ExplosionRadius => Attributes.ExplosionRadius;

    public int ExplosionDamage => Attributes.ExplosionDamage;

    public EntityClass EntityClass => Data.EntityClass;

    public DamageClass DamageClass => Data.DamageClass;

    public int ConquestWeight => 1;

    /// <summary>
    /// A troop that attacks another troop therefore cannot move, because CanMove reads this value
    /// from its target.
    /// </summary>
    public bool AllowBypass => false;

    /// <summary>Attacking troops are visible through the fog of war.</summary>
    public bool AlwaysVisible => TroopStatus == TroopStatus.Attacking;

    /// <summary>Whether the troop can follow orders to move. It cannot while it fights a target that it cannot bypass.</summary>
    public bool CanMove => AttackingTarget?.AllowBypass ?? true;

    /// <summary>
    /// Builds a new value on each read, so it follows changes of group. Without a group, the path
    /// passed on is null.
    /// </summary>
    public NodeIds AggroNodes => new(Group?.Path);

    /// <summary>
    /// A null or empty list means no restriction. With a list of one class, the troop engages
    /// targets of that class and refuses the rest.
    /// </summary>
    public bool CanEngage(ITarget target) => Data.ExclusiveTargets is not { Length: > 0 } classes || classes.Contains(target.EntityClass);

    public bool Invading(ITarget target) => CombatUtils.IsInvading(this, target);

    public float Aggro(IAttacker attacker) => CombatUtils.CalculateAggro(attacker, this, baseWeight: 0);

    public override void ResetState()
    {
        // MaxHealth and OriginalSpeed read Attributes, so this method throws a
        // NullReferenceException if Card has not been set.
        Health = MaxHealth;
        TroopStatus = TroopStatus.Idle;
        Speed = OriginalSpeed;
    }

    protected override void OnInitialized()
    {
        BindObjectPosition(_position);
        // Group is read when the troop is removed, not when the handler is added, so the troop
        // leaves the group that it belongs to at that moment. Without this, the group would still
        // list a troop that is no longer in the state.
        OnRemovedFromState += _ => Group?.Remove(this);
    }
}
