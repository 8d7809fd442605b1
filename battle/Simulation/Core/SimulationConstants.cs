namespace Taloran.Shared.Game.Simulation.Core;

public static class SimulationConstants
{
    /// <summary>The height at which units stand on the ground plane.</summary>
    public const float BaseWorldPosition = 0.08333075f;

    /// <summary>The layer on which every entity that can be hit has its one body.</summary>
    public const string EntityLayer = "SimulationEntity";
}
