using Engine.Scenes;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Replicates the battle to its players: everything that exists when they join, and all changes after that.</summary>
/// <param name="connections">All connections. Only those with a team receive the battle.</param>
internal sealed class Replication(Dictionary<int, NetConnection>.ValueCollection connections)
{
    private readonly List<NetworkState> _objects = [];
    private readonly NetworkWriter _delta = new();
    private uint _lastNetworkId;
    private uint _lastSentId;

    public void Spawn(SceneObject target)
    {
        var state = target.Get<NetworkState>() ?? throw new ArgumentException($"'{target.Name}' has no component that could be sent.", nameof(target));
        state.NetworkId = ++_lastNetworkId;
        state.Replication = this;
        _objects.Add(state);
    }

    public void UnSpawn(SceneObject target)
    {
        if (target.Get<NetworkState>() is not { } state || !_objects.Remove(state) || state.NetworkId > _lastSentId)
            return;
        foreach (var connection in connections)
        {
            if (!connection.Bound)
                continue;
            var start = Frames.Open(connection.Outbox, ControlMessageType.ObjectDestroy);
            connection.Outbox.WritePackedUInt32(state.NetworkId);
            Frames.Close(connection.Outbox, start);
        }
    }

    /// <summary>Delta compression: sends new objects completely, but only the changes of existing ones.</summary>
    public void SendStates()
    {
        _delta.Reset();
        // The clock was created first, so it is sent first. Clients assign its tick to everything that follows.
        foreach (var state in _objects)
        {
            if (state.NetworkId > _lastSentId)
                WriteSpawn(_delta, state);
            else if (state.Changed)
                WriteUpdate(_delta, state);
            else
                continue;
            state.MarkSent();
        }
        _lastSentId = _lastNetworkId;
        foreach (var connection in connections)
        {
            if (connection.Bound)
                connection.Outbox.WriteBytes(_delta.Written);
        }
    }

    /// <summary>Late join: sends a new player a full snapshot of the battle.</summary>
    public void SendSnapshot(NetConnection connection)
    {
        WriteBatchMarker(connection.Outbox, 0);
        foreach (var state in _objects)
        {
            // Skips dying entities. They have already left the battle, but the new player would see them alive for a moment.
            if (state.NetworkId <= _lastSentId && state.Object.ActiveSelf)
                WriteSpawn(connection.Outbox, state);
        }
        WriteBatchMarker(connection.Outbox, 1);
    }

    private static void WriteSpawn(NetworkWriter writer, NetworkState state)
    {
        var start = Frames.Open(writer, ControlMessageType.ObjectSpawn);
        writer.WritePackedUInt32(state.NetworkId);
        writer.WriteBytes(Convert.FromHexString(state.AssetId));
        writer.WriteVector3(state.Object.Position);
        var block = writer.ReserveLengthPrefix();
        state.Write(writer, full: true);
        writer.FillLengthPrefix(block);
        writer.WriteQuaternion(state.Object.Rotation);
        Frames.Close(writer, start);
    }

    private static void WriteUpdate(NetworkWriter writer, NetworkState state)
    {
        var start = Frames.Open(writer, ControlMessageType.ObjectUpdate);
        writer.WritePackedUInt32(state.NetworkId);
        state.Write(writer, full: false);
        Frames.Close(writer, start);
    }

    private static void WriteBatchMarker(NetworkWriter writer, uint state)
    {
        var start = Frames.Open(writer, ControlMessageType.SpawnBatch);
        writer.WritePackedUInt32(state);
        Frames.Close(writer, start);
    }
}
