using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that takes time to construct. Its maximum health grows during construction.</summary>
public interface IConstructable : IEntity
{
    int InitialMaxHealth { get; }

    int MaxHealthAfterConstruction { get; }

    /// <summary>The construction time in seconds.</summary>
    int ConstructionDuration { get; }

    float ConstructionElapsedTime { get; set; }

    ITrigger OnFinishConstruction { get; }

    /// <summary>Updates the health to match the construction progress.</summary>
    void DoConstructionStep();
}

public static class ConstructableExtensions
{
    /// <summary>Returns the construction progress: 0 at the start, and 1 or more when complete.</summary>
    public static float ConstructionProgress(this IConstructable constructable) =>
        constructable.ConstructionDuration <= 0 ? 1 : constructable.ConstructionElapsedTime / constructable.ConstructionDuration;

    public static bool HasFinishedConstruction(this IConstructable constructable) => constructable.ConstructionProgress() >= 1;
}
