using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.Behaviours;

/// <summary>Pays a team its income at regular intervals until the collector is used up.</summary>
public sealed class ResourceCollectorBehaviour : SimulationBehaviour
{
    private const float RemovalDelay = 3;

    private IResourceCollector _collector = null!;
    private int _collections;

    protected override void OnCreated() => _collector = Require<IResourceCollector>();

    protected override void Simulate(float step)
    {
        var time = _collector.CollectionTime + step;
        if (time >= _collector.CollectionDuration)
        {
            Collect();
            time = 0;
        }
        _collector.CollectionTime = time;
    }

    private void Collect()
    {
        var resource = _collector.CollectionResource;
        if (State.FindOneByTeam<IHasResources>(_collector.Team)?.AddResource(resource) == true)
            _collector.OnCollect.Trigger(resource.Amount);
        if (++_collections >= _collector.CollectionLimit)
            _collector.Destroy(RemovalDelay);
    }
}
