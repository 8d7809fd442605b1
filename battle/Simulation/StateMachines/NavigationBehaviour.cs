using System.Numerics;
using Engine.Navigation;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Connects an entity to the navigation agent that moves it.</summary>
public sealed class NavigationBehaviour : SimulationBehaviour
{
    private NavigationAgent _agent = null!;
    private INavigable _navigable = null!;

    /// <summary>Walks to a position.</summary>
    public void Move(Vector3 position) => _agent.SetDestination(position);

    /// <summary>Stops walking. Returns false if the entity had no destination.</summary>
    public bool Stop()
    {
        if (!_agent.HasPath)
            return false;
        _agent.Stop();
        return true;
    }

    protected override void OnCreated()
    {
        _agent = Require<NavigationAgent>();
        _navigable = Require<INavigable>();
        Clock.OnPause += Pause;
        Clock.OnResume += Resume;
    }

    protected override void OnStarted()
    {
        _agent.Speed = _navigable.Speed;
        _agent.Warp(_navigable.Position);
    }

    protected override void OnDestroyed()
    {
        if (Clock == null)
            return;
        Clock.OnPause -= Pause;
        Clock.OnResume -= Resume;
    }

    protected override void Simulate(float step)
    {
        if (!float.IsNaN(_navigable.Speed))
            _agent.Speed = _navigable.Speed;
        _navigable.Position = Object.Position;
        _navigable.Velocity = _agent.Velocity.Unit();
    }

    private void Pause() => _agent.Paused = true;

    private void Resume() => _agent.Paused = false;
}
