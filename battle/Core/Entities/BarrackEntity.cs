using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities;

/// <summary>A building that produces a single batch of troops.</summary>
public sealed class BarrackEntity : BuildingEntity, ISpawner
{
    [SyncProperty] private readonly Property<float> _spawnTime = new(FloatInterpolator.Instance);
    [SyncProperty] private readonly Property<int> _spawnCount = new();
    [SyncProperty] private readonly TriggerProperty _onSpawn = new();

    public float SpawnTime { get => _spawnTime.Value; set => _spawnTime.Value = value; }

    public int SpawnCount { get => _spawnCount.Value; set => _spawnCount.Value = value; }

    public ITrigger OnSpawn => _onSpawn;

    public BarrackData Data => (BarrackData)EntityData;

    /// <summary>The owner's card that was used to construct the building.</summary>
    public BarrackCard Card { get; set; } = null!;

    public BarrackAttributes Attributes => Card.BarrackAttributes;

    public override int MaxHealth => Attributes.MaxHealth;

    public override float FieldOfView => Attributes.FieldOfView;

    public override int ConquestWeight => 2;

    public override bool AllowBypass => false;

    public float SpawnDuration => SpawnCount == 0 ? Data.SpawnDuration * Data.FirstSpawnMultiplier : Data.SpawnDuration;

    public EntityData SpawnEntity => Data.SpawnEntity;

    public int SpawnTotal => Data.SpawnAmount;

    public int SpawnAmount => Data.SpawnAmount;

    public Vector3 SpawnPosition => Position;

    public Team SpawnTeam => Team;

    public string SpawnNodeId => NodeId;

    public override float Aggro(IAttacker attacker) => CombatUtils.CalculatePassiveAggro(attacker, this, Data.AggroWeight);
}
