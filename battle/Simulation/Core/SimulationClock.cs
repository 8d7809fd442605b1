using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Simulation.Core;

/// <summary>The clock that advances the battle tick by tick. Unlike the presentation's clock, it never waits for new data.</summary>
public sealed class SimulationClock : Clock
{
    private PreSimulationDispatcher _preDispatcher = null!;
    private PostSimulationDispatcher _postDispatcher = null!;

    /// <summary>Raised in every tick, before any entity acts.</summary>
    public event Action? BeforeSimulation;

    /// <summary>Raised at the end of every tick, after all entities have acted.</summary>
    public event Action? AfterSimulation;

    /// <summary>Whether a new tick started in this fixed step.</summary>
    public bool Turn { get; private set; }

    protected override void OnCreated()
    {
        _preDispatcher = Require<PreSimulationDispatcher>();
        _postDispatcher = Require<PostSimulationDispatcher>();
        _preDispatcher.AfterSimulation += RaiseBefore;
        _postDispatcher.AfterSimulation += RaiseAfter;
    }

    protected override void OnDestroyed()
    {
        _preDispatcher.AfterSimulation -= RaiseBefore;
        _postDispatcher.AfterSimulation -= RaiseAfter;
    }

    protected override bool Move()
    {
        Tick++;
        Turn = true;
        Scene.Tick(TickSize);
        return true;
    }

    protected override void Stay() => Turn = false;

    private void RaiseBefore() => BeforeSimulation?.Invoke();

    private void RaiseAfter() => AfterSimulation?.Invoke();
}
