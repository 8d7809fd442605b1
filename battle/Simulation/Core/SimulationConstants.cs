namespace Taloran.Shared.Game.Simulation.Core;

public static class SimulationConstants
{
    /// <summary>The height of units that stand on the ground plane.</summary>
    public const float BaseWorldPosition = 0.08333075f;

    /// <summary>The layer with the bodies of all entities that can be hit. Each has exactly one.</summary>
    public const string EntityLayer = "SimulationEntity";
}
