using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Networking;

/// <summary>Connects the players to a battle and keeps their copies of it up to date.</summary>
public interface INetworkServer
{
    event Action? OnStarted;

    event Action? OnStopped;

    event Action? OnClientConnected;

    event Action? OnClientDisconnected;

    event Action? OnClientError;

    /// <summary>The clock that players follow, or null before the first start.</summary>
    INetworkClock? NetworkClock { get; }

    bool Running { get; }

    /// <summary>Replicates an object to all players, including those who join later.</summary>
    void Spawn(SceneObject target);

    /// <summary>Removes an object for all players.</summary>
    void UnSpawn(SceneObject target);

    /// <summary>Sends players everything that has changed since the last call. Call this when a tick is complete.</summary>
    void SendStates();

    void RegisterCustomHandler<T>(NetworkMessageType type, Action<INetworkConnection, T> handler) where T : INetworkMessage, new();

    void UnregisterCustomHandler(NetworkMessageType type);

    /// <summary>Sends a message to a team's player. Does nothing if the team has no player.</summary>
    void SendTo(Team team, NetworkMessageType type, INetworkMessage? message = null);

    void SendToAll(NetworkMessageType type, INetworkMessage? message = null);

    /// <summary>Counts an invalid request by a team's player. Disconnects players with too many invalid requests.</summary>
    void ReportViolation(Team team, string reason);

    /// <summary>Starts listening. Returns false if the server is already running, or if the port cannot be used.</summary>
    bool Start();

    /// <summary>Stops listening and ends all connections. Returns false if the server was not running.</summary>
    bool Stop();
}
