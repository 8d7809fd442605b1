using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>Something that takes time to be built and grows stronger meanwhile.</summary>
public interface IConstructable : IEntity
{
    int InitialMaxHealth { get; }

    int MaxHealthAfterConstruction { get; }

    /// <summary>The seconds it takes to build.</summary>
    int ConstructionDuration { get; }

    float ConstructionElapsedTime { get; set; }

    ITrigger OnFinishConstruction { get; }

    /// <summary>Brings the health in line with how much is built.</summary>
    void DoConstructionStep();
}

public static class ConstructableExtensions
{
    /// <summary>How much is built, from 0; what takes no time to build is finished from the start.</summary>
    public static float ConstructionProgress(this IConstructable constructable) =>
        constructable.ConstructionDuration <= 0 ? 1 : constructable.ConstructionElapsedTime / constructable.ConstructionDuration;

    public static bool HasFinishedConstruction(this IConstructable constructable) => constructable.ConstructionProgress() >= 1;
}
