using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Sends all entities of a battle to its players, and their changes after every tick.</summary>
public sealed class RemoteSpawner(INetworkServer server, SimulationWorld simulation)
{
    public void Listen()
    {
        simulation.State.OnAddedEntity += Spawn;
        simulation.Clock.AfterSimulation += server.SendStates;
    }

    private void Spawn(IEntity entity)
    {
        entity.Object.Add<NetEntitySync>();
        server.Spawn(entity.Object);
    }
}
