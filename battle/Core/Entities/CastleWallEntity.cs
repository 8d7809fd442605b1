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

/// <summary>A wall that protects a castle and shoots at enemies. Damage to the wall is damage to the castle.</summary>
public sealed class CastleWallEntity : Entity, IAttacker, IConqueror
{
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _team = new();
    [SyncProperty] private readonly TriggerProperty<uint> _onAttack = new();
    [SyncProperty] private readonly TriggerProperty _onHit = new();
    [SyncProperty] private readonly TriggerProperty<uint> _onShoot = new();
    [SyncProperty(typeof(PositionMirror)), NetworkSerializer(typeof(PositionSerializer))] private readonly Property<Vector3> _position = new(Vector3Interpolator.Instance);

    public Team Team { get => _team.Value; set => _team.Value = value; }

    public Vector3 Position { get => _position.Value; set => _position.Value = value; }

    public ITrigger<uint> OnAttack => _onAttack;

    public ITrigger OnHit => _onHit;

    public ITrigger<uint> OnShoot => _onShoot;

    /// <summary>The castle that shares its health with the wall. Null in a presentation.</summary>
    public CastleEntity Castle { get; set; } = null!;

    public CastleCard Card { get; set; } = null!;

    public CastleWallData Data => (CastleWallData)EntityData;

    /// <summary>The id of the map node where the wall stands.</summary>
    public string NodeId { get; set; } = "";

    /// <summary>Always empty: walls deal the same damage to all classes of targets.</summary>
    public List<DamageModifier> DamageModifiers { get; } = [];

    public ITarget? EngagementTarget { get; set; }

    public ITarget? AttackingTarget { get; set; }

    public LiveSet<IAttacker> Attackers { get; } = new();

    public LiveSet<IEntity> CurrentView { get; } = new();

    public int Health { get => Castle.Health; set => Castle.Health = value; }

    public int MaxHealth => Castle.MaxHealth;

    public List<int> ScheduledDamage => Castle.ScheduledDamage;

    public CastleWallAttributes Attributes => Card.WallAttributes;

    AttackerAttributes IAttacker.Attributes => Attributes;

    public float FieldOfView => Attributes.FieldOfView;

    public DamageClass DamageClass => Data.DamageClass;

    public EntityClass EntityClass => EntityClass.Building;

    public int ConquestWeight => 3;

    public bool AllowBypass => false;

    public NodeIds AggroNodes => new(NodeId);

    public bool CanEngage(ITarget target) => true;

    public bool Invading(ITarget target) => false;

    public float Aggro(IAttacker attacker) => CombatUtils.CalculateAggro(attacker, this, baseWeight: 0);

    protected override void OnInitialized()
    {
        BindObjectPosition(_position);
        // In a presentation, Castle is null, and the castle's own OnHit is replicated separately.
        _onHit.Action += () => Castle?.OnHit.Trigger();
    }
}
