using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>Something that brings troops into the battle, batch by batch.</summary>
public interface ISpawner : IHasTeam
{
    /// <summary>The seconds since the last batch.</summary>
    float SpawnTime { get; set; }

    /// <summary>How many it has made so far.</summary>
    int SpawnCount { get; set; }

    /// <summary>The seconds that the next batch takes.</summary>
    float SpawnDuration { get; }

    EntityData SpawnEntity { get; }

    /// <summary>How many it makes before it is done.</summary>
    int SpawnTotal { get; }

    /// <summary>How many it makes in one batch.</summary>
    int SpawnAmount { get; }

    Vector3 SpawnPosition { get; }

    Team SpawnTeam { get; }

    string SpawnNodeId { get; }

    /// <summary>Fires in the tick in which a batch is made.</summary>
    ITrigger OnSpawn { get; }
}

public static class SpawnerExtensions
{
    /// <summary>How near the next batch is, from 0 to 1.</summary>
    public static float SpawnRatio(this ISpawner spawner) => spawner.SpawnTime / spawner.SpawnDuration;

    public static bool SpawnFinished(this ISpawner spawner) => spawner.SpawnCount >= spawner.SpawnTotal;

    public static int SpawnRemaining(this ISpawner spawner) => spawner.SpawnAmount - spawner.SpawnCount;
}
