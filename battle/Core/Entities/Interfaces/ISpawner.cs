using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that produces troops in batches.</summary>
public interface ISpawner : IHasTeam
{
    /// <summary>How long the next batch has been in production, in seconds.</summary>
    float SpawnTime { get; set; }

    /// <summary>The number of troops produced so far.</summary>
    int SpawnCount { get; set; }

    /// <summary>How long the next batch takes, in seconds.</summary>
    float SpawnDuration { get; }

    EntityData SpawnEntity { get; }

    /// <summary>The number of troops after which the spawner is finished.</summary>
    int SpawnTotal { get; }

    /// <summary>The number of troops in a batch.</summary>
    int SpawnAmount { get; }

    Vector3 SpawnPosition { get; }

    Team SpawnTeam { get; }

    string SpawnNodeId { get; }

    /// <summary>Fires in the tick in which a batch is produced.</summary>
    ITrigger OnSpawn { get; }
}

public static class SpawnerExtensions
{
    /// <summary>Returns the progress of the next batch, from 0 to 1.</summary>
    public static float SpawnRatio(this ISpawner spawner) => spawner.SpawnTime / spawner.SpawnDuration;

    public static bool SpawnFinished(this ISpawner spawner) => spawner.SpawnCount >= spawner.SpawnTotal;

    public static int SpawnRemaining(this ISpawner spawner) => spawner.SpawnAmount - spawner.SpawnCount;
}
