using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Entities.Mirrors;
using Taloran.Shared.Game.Entities.Serializers;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>A building that a team has constructed on a terrain.</summary>
public abstract class BuildingEntity : Entity, ITarget, IHasFieldOfView, IConqueror, IHasVisibility
{
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _team = new();
    [SyncProperty(typeof(PositionMirror)), NetworkSerializer(typeof(PositionSerializer))] private readonly Property<Vector3> _position = new(Vector3Interpolator.Instance);
    [SyncProperty] private readonly Property<int> _health = new();
    [SyncProperty(typeof(VisibilityMirror))] private readonly Property<byte> _visibilityMask = new();
    [SyncProperty] private readonly TriggerProperty _onHit = new();
    [SyncProperty(typeof(BuildingDirectionMirror))] private readonly Property<BuildingDirection> _direction = new();

    public Team Team { get => _team.Value; set => _team.Value = value; }

    public Vector3 Position { get => _position.Value; set => _position.Value = value; }

    public int Health { get => _health.Value; set => _health.Value = value; }

    public byte VisibilityMask { get => _visibilityMask.Value; set => _visibilityMask.Value = value; }

    public ITrigger OnHit => _onHit;

    public BuildingDirection Direction { get => _direction.Value; set => _direction.Value = value; }

    /// <summary>The id of the map node where the building stands.</summary>
    public string NodeId { get; set; } = "";

    public LiveSet<IEntity> CurrentView { get; } = new();

    public PerTeam<int> VisibleCount { get; } = new();

    public List<int> ScheduledDamage { get; } = [];

    public LiveSet<IAttacker> Attackers { get; } = new();

    public EntityClass EntityClass => EntityClass.Building;

    public bool AlwaysVisible => false;

    public NodeIds AggroNodes => new(NodeId);

    public abstract int MaxHealth { get; }

    public abstract float FieldOfView { get; }

    public abstract int ConquestWeight { get; }

    public abstract bool AllowBypass { get; }

    public abstract float Aggro(IAttacker attacker);

    public override void ResetState() => Health = MaxHealth;

    protected override void OnInitialized() => BindObjectPosition(_position);
}
