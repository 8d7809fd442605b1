using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Util;

namespace Taloran.Shared.Game.Simulation;

/// <summary>The authoritative battle: its clock, its entities and their scene.</summary>
public sealed class SimulationWorld : Component
{
    private const string SceneTag = "SimulationWorld";

    /// <summary>Returns the world of the current host, or null if there is none.</summary>
    public static SimulationWorld? Find() => Utils.FindByTag<SimulationWorld>(SceneTag);

    public World World { get; private set; } = null!;

    public SimulationState State { get; } = new();

    public SimulationClock Clock { get; private set; } = null!;

    public ActionQueue ActionQueue { get; private set; } = null!;

    /// <summary>Starts the battle at tick 0.</summary>
    public void Run()
    {
        ActionQueue.Open();
        Clock.Run(0);
    }

    public void Pause() => Clock.Pause();

    public void Resume() => Clock.Resume();

    public void Stop() => Clock.Stop();

    /// <summary>Unloads the battle's scene with everything in it, including this world.</summary>
    public void Cleanup() => World.Unload();

    protected override void OnCreated()
    {
        Clock = Require<SimulationClock>();
        ActionQueue = Require<ActionQueue>();
        Object.Tag = SceneTag;
        World = new World("Simulation");
        // For determinism, entities that join the battle between two ticks only start with the next tick.
        World.Scene.DefersStarts = true;
        State.OnAddedEntity += MoveToScene;
        World.Move(Object);
    }

    protected override void OnDestroyed() => State.OnAddedEntity -= MoveToScene;

    private void MoveToScene(IEntity entity) => World.Move(entity);
}
