using Engine.Physics;
using Engine.Scenes;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>A component that runs once in each tick of the battle.</summary>
public abstract class SimulationBehaviour : Component
{
    private SimulationWorld? _simulation;

    /// <summary>Raised after each tick of this behaviour.</summary>
    public event Action? AfterSimulation;

    /// <summary>The battle that this behaviour belongs to, or null if there is none.</summary>
    public SimulationWorld? Simulation => _simulation ??= SimulationWorld.Find();

    /// <summary>The entities of the battle. Null if there is no battle.</summary>
    protected SimulationState State => Simulation?.State!;

    /// <summary>The clock of the battle. Null if there is no battle.</summary>
    protected SimulationClock Clock => Simulation?.Clock!;

    protected PhysicsSpace Physics => Scene.Physics;

    protected sealed override void OnFixedStep()
    {
        if (Simulation is not { Clock.Turn: true })
            return;
        Simulate(Game.Core.Clock.TickSize);
        AfterSimulation?.Invoke();
    }

    /// <summary>Runs one tick.</summary>
    /// <param name="step">The length of the tick in seconds.</param>
    protected abstract void Simulate(float step);
}
