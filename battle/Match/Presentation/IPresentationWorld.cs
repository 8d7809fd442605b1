using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Shared.Game.Presentation;

/// <summary>A battle as it is shown to one player.</summary>
public interface IPresentationWorld
{
    /// <summary>The scene that contains the displayed entities.</summary>
    World World { get; }

    PresentationClock Clock { get; }

    PresentationState State { get; }

    /// <summary>The camera above the field, or null if there is none.</summary>
    IPresentationCamera? Camera { get; }

    /// <summary>Whether fog of war hides what the player's team does not see.</summary>
    bool FogOfWar { get; set; }

    /// <summary>Starts showing the battle from the given tick.</summary>
    void Run(PresentationClock.IEstimator estimator, int baseTick);

    /// <summary>Unloads the scene with everything in it, including this world.</summary>
    void Cleanup();
}

/// <summary>The displayed battlefield, without the entities on it.</summary>
public interface IPresentationField
{
    void Show(MapData map);
}

/// <summary>A camera that can lift the fog of war and restore it.</summary>
public interface IPresentationCamera
{
    /// <param name="time">The duration in seconds.</param>
    void RevealFog(float time);

    /// <param name="time">The duration in seconds.</param>
    void RestoreFog(float time);
}
