using Engine.Scenes;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>The state of a scene object that is replicated from the server to the players.</summary>
public abstract class NetworkState : Component
{
    /// <summary>The object's id on all connections, or 0 if it has none yet.</summary>
    public uint NetworkId { get; internal set; }

    /// <summary>The network id of the template from which players create their copy of the object.</summary>
    public abstract string AssetId { get; }

    /// <summary>Whether there are changes to send.</summary>
    public abstract bool Changed { get; }

    internal Replication? Replication { private get; set; }

    /// <summary>Writes the full state, or only the changes since the last call to <see cref="MarkSent"/>.</summary>
    public abstract void Write(NetworkWriter writer, bool full);

    /// <summary>Called when the changes have been written for all players.</summary>
    public abstract void MarkSent();

    public abstract void Read(NetworkReader reader);

    /// <summary>Called on the client when the first state has been read.</summary>
    protected internal virtual void OnClientStart()
    {
    }

    protected override void OnDestroyed() => Replication?.UnSpawn(Object);
}
