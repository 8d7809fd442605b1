using System.Numerics;
using Engine.Scenes;
using Logging;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Factory;
using Taloran.Shared.Game.Networking;
using Taloran.Shared.Game.Networking.Net;

namespace Taloran.Shared.Game.Presentation;

/// <summary>Copies a battle on a server into the presentation.</summary>
/// <param name="simulationTeam">The player's team in the simulation.</param>
public sealed class RemoteReplicator(
    INetworkClient client, PresentationClock clock, PresentationState state, EntityFactory entityFactory, Team simulationTeam, EntityDataset entities)
{
    private const string LogTag = "RemoteReplicator";

    private readonly DelayedRemoval _removals = new(clock);

    public void Listen()
    {
        foreach (var data in entities)
        {
            if (data.Prefab != null)
                client.RegisterCustomSpawnable(data.Prefab, Spawn, UnSpawn);
        }
    }

    private SceneObject? Spawn(Vector3 position, string hash)
    {
        if (entities.FirstOrDefault(data => data.Prefab != null && data.Hash == hash) is not { } data)
        {
            Logger.LogWarn(LogTag, $"Failed to spawn {hash}.");
            return null;
        }
        if (entityFactory.CreatePresentation<Entity>(data) is not { } replica)
            return null;
        var sync = replica.Object.Add<NetEntitySync>();
        (sync.SimulationTeam, sync.NetworkClock) = (simulationTeam, client.NetworkClock);
        sync.ClientStarted += () => state.Add(replica);
        return replica.Object;
    }

    private void UnSpawn(SceneObject target) => _removals.Add(client.NetworkClock?.LastReceivedTick ?? 0, target);
}
