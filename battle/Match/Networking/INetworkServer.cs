using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Networking;

/// <summary>The network side of the program that runs a battle.</summary>
public interface INetworkServer
{
    event Action? OnStarted;

    event Action? OnStopped;

    event Action? OnClientConnected;

    event Action? OnClientDisconnected;

    event Action? OnClientError;

    /// <summary>The clock that the players follow, or null before the first start.</summary>
    INetworkClock? NetworkClock { get; }

    bool Running { get; }

    /// <summary>Shows an object to all players, now and when they join.</summary>
    void Spawn(SceneObject target);

    /// <summary>Withdraws an object from all players.</summary>
    void UnSpawn(SceneObject target);

    /// <summary>Replicates to all players what has changed since the last call; called when a tick is complete.</summary>
    void SendStates();

    void RegisterCustomHandler<T>(NetworkMessageType type, Action<INetworkConnection, T> handler) where T : INetworkMessage, new();

    void UnregisterCustomHandler(NetworkMessageType type);

    /// <summary>Sends a message to the player of a side; nothing happens while it has none.</summary>
    void SendTo(Team team, NetworkMessageType type, INetworkMessage? message = null);

    void SendToAll(NetworkMessageType type, INetworkMessage? message = null);

    /// <summary>Counts an impossible request against the player of a side, who is disconnected after too many.</summary>
    void ReportViolation(Team team, string reason);

    /// <summary>Begins to listen; false when that is not possible.</summary>
    bool Start();

    /// <summary>Ends all connections; false when it was not running.</summary>
    bool Stop();
}
