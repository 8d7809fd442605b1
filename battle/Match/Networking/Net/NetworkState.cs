using Engine.Scenes;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Replication: what of a scene object travels from the server to the players.</summary>
public abstract class NetworkState : Component
{
    /// <summary>The object's number on all lines; 0 before it has one.</summary>
    public uint NetworkId { get; internal set; }

    /// <summary>The network id of the template from which players make their own object.</summary>
    public abstract string AssetId { get; }

    /// <summary>Whether there is something new to tell.</summary>
    public abstract bool Changed { get; }

    internal Replication? Replication { private get; set; }

    /// <summary>Writes everything, or what is new since <see cref="MarkSent"/>.</summary>
    public abstract void Write(NetworkWriter writer, bool full);

    /// <summary>Runs when what is new has gone out to all players.</summary>
    public abstract void MarkSent();

    public abstract void Read(NetworkReader reader);

    /// <summary>Runs on a player's side when the first state has been read.</summary>
    protected internal virtual void OnClientStart()
    {
    }

    protected override void OnDestroyed() => Replication?.UnSpawn(Object);
}
