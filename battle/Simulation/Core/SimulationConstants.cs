namespace Taloran.Shared.Game.Simulation.Core;

public static class SimulationConstants
{
    /// <summary>The y coordinate of newly trained troops.</summary>
    public const float BaseWorldPosition = 0.08333075f;

    /// <summary>
    /// The layer with the colliders of all entities that can be hit. Each entity should only have one collider there. Area damage
    /// would hit an entity with two colliders twice.
    /// </summary>
    public const string EntityLayer = "SimulationEntity";
}
