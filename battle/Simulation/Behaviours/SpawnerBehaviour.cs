using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Creates the entity for a spawned troop.</summary>
public delegate Entity? SpawnerFunction(EntityData data);

/// <summary>Trains the troops of a barracks and then removes the building.</summary>
public sealed class SpawnerBehaviour : SimulationBehaviour
{
    private const float RemovalDelay = 2;

    private ISpawner _spawner = null!;
    private SpawnerFunction _spawnerFunction = null!;
    private PathFinder _finder = null!;

    public void Bind(PathFinder finder, SpawnerFunction spawnerFunction)
    {
        _finder = finder;
        _spawnerFunction = spawnerFunction;
    }

    protected override void OnCreated() => _spawner = Require<ISpawner>();

    protected override void Simulate(float step)
    {
        if (_spawner.SpawnFinished())
        {
            _spawner.Destroy(RemovalDelay);
            return;
        }
        var time = _spawner.SpawnTime + step;
        if (time >= _spawner.SpawnDuration)
        {
            for (var i = 0; i < _spawner.SpawnAmount; i++)
                Spawn();
            _spawner.OnSpawn.Trigger();
            time = 0;
        }
        _spawner.SpawnTime = time;
    }

    private void Spawn()
    {
        if (_spawnerFunction(_spawner.SpawnEntity) is TroopEntity troop)
        {
            var position = _spawner.SpawnPosition;
            troop.Team = _spawner.SpawnTeam;
            troop.Position = new Vector3(position.X, SimulationConstants.BaseWorldPosition, position.Z);
            _finder.Get(_spawner.SpawnNodeId).Terrain?.Add(troop);
            State.Add(troop);
        }
        _spawner.SpawnCount++;
    }
}
