using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Shared.Game.Presentation;

/// <summary>A battle as it is shown to one player.</summary>
public interface IPresentationWorld
{
    /// <summary>The scene that holds all that is shown.</summary>
    World World { get; }

    PresentationClock Clock { get; }

    PresentationState State { get; }

    /// <summary>The camera over the field, or null where there is none.</summary>
    IPresentationCamera? Camera { get; }

    /// <summary>Whether the player sees only what is near the own side.</summary>
    bool FogOfWar { get; set; }

    /// <summary>Begins to show the battle from a tick on.</summary>
    void Run(PresentationClock.IEstimator estimator, int baseTick);

    /// <summary>Removes everything that was shown.</summary>
    void Cleanup();
}

/// <summary>The land on which a battle is seen.</summary>
public interface IPresentationField
{
    /// <summary>Becomes the field of a map.</summary>
    void Show(MapData map);
}

/// <summary>Lifts the fog that is seen, and lowers it again.</summary>
public interface IPresentationCamera
{
    /// <param name="time">The seconds that it takes.</param>
    void RevealFog(float time);

    /// <param name="time">The seconds that it takes.</param>
    void RestoreFog(float time);
}
