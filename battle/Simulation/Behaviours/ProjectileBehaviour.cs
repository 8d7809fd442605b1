using System.Numerics;
using Engine.Navigation;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Removes a projectile when its time or range is used up. Derived classes make it fly and deal damage.</summary>
public class ProjectileBehaviour : SimulationBehaviour
{
    private Vector3 _originalPosition;
    private float _timeCounter;

    protected ProjectileEntity Entity { get; private set; } = null!;

    protected NavigationAgent Agent { get; private set; } = null!;

    protected override void OnCreated()
    {
        Entity = Require<ProjectileEntity>();
        Agent = Require<NavigationAgent>();
    }

    protected override void OnStarted()
    {
        Agent.Speed = Entity.Speed;
        Agent.Warp(Entity.Position);
        _originalPosition = Entity.Position;
    }

    protected override void Simulate(float step)
    {
        _timeCounter += step;
        if (_timeCounter > Entity.TimeToLive || HasReachedMaxDistance())
        {
            Entity.Destroy(0);
            return;
        }
        DealDamage();
        Entity.Position = Object.Position;
        Entity.CurrentSpeed = Agent.Velocity.Unit();
    }

    protected virtual void Shoot() => Entity.OnShooted.Trigger();

    protected virtual void DealDamage()
    {
    }

    private bool HasReachedMaxDistance() => Vector3.Distance(Entity.Position, _originalPosition) > Entity.MaxDistance;
}
