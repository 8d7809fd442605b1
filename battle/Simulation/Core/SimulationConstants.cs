namespace Taloran.Shared.Game.Simulation.Core;

public static class SimulationConstants
{
    /// <summary>The y coordinate of newly trained troops.</summary>
    public const float BaseWorldPosition = 0.08333075f;

    /// <summary>The layer with the colliders of all entities that can be hit. Each of these entities has exactly one collider there.</summary>
    public const string EntityLayer = "SimulationEntity";
}
