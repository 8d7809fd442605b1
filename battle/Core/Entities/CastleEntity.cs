using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Entities.Mirrors;
using Taloran.Shared.Game.Entities.Serializers;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>A team's castle. A team that loses it loses the battle. Only its walls can be attacked, and they share its health.</summary>
public sealed class CastleEntity : Entity, IPositionable, IDamageable, IHasFieldOfView
{
    [SyncProperty(typeof(TeamMirror))] private readonly Property<Team> _team = new();
    [SyncProperty(typeof(PositionMirror)), NetworkSerializer(typeof(PositionSerializer))] private readonly Property<Vector3> _position = new(Vector3Interpolator.Instance);
    [SyncProperty] private readonly Property<int> _health = new();
    [SyncProperty] private readonly TriggerProperty _onHit = new();

    public Team Team { get => _team.Value; set => _team.Value = value; }

    public Vector3 Position { get => _position.Value; set => _position.Value = value; }

    public int Health { get => _health.Value; set => _health.Value = value; }

    /// <summary>Fires when one of the castle's walls is hit.</summary>
    public ITrigger OnHit => _onHit;

    public CastleCard Card { get; set; } = null!;

    public int MaxHealth => Card.Attributes.MaxHealth;

    public float FieldOfView => Card.Attributes.FieldOfView;

    public LiveSet<IEntity> CurrentView { get; } = new();

    public List<int> ScheduledDamage { get; } = [];

    public override void ResetState() => Health = MaxHealth;

    protected override void OnInitialized() => BindObjectPosition(_position);

    // Keeps the scene object so that the ruins stay on the map.
    protected override void ScheduleDestroy(float delay)
    {
    }
}
