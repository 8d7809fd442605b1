using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Taloran.Shared.Game.Networking;

/// <summary>A player's connection to the program that runs the battle; after <see cref="Shutdown"/> it does nothing more.</summary>
public interface INetworkClient
{
    event Action? OnConnected;

    event Action? OnDisconnected;

    event Action? OnError;

    /// <summary>The server's clock, or null until it has arrived.</summary>
    INetworkClock? NetworkClock { get; }

    bool Connected { get; }

    int ConnectionId { get; }

    /// <summary>The round-trip time to the server in milliseconds, if it is known.</summary>
    int? Ping { get; }

    /// <summary>Lets the server spawn instances of a template.</summary>
    void RegisterSpawnable(Template template);

    /// <summary>Makes and removes what the server spawns from a template in a way of its own.</summary>
    /// <param name="template">The template of the server's object.</param>
    /// <param name="spawn">Gets the position and the template's network id, and may return null to ignore the object.</param>
    /// <param name="unspawn">Removes the object; without it the object is destroyed.</param>
    void RegisterCustomSpawnable(Template template, Func<Vector3, string, SceneObject?> spawn, Action<SceneObject>? unspawn = null);

    void RegisterCustomHandler(NetworkMessageType type, Action handler);

    void RegisterCustomHandler<T>(NetworkMessageType type, Action<T> handler) where T : INetworkMessage, new();

    void UnregisterCustomHandler(NetworkMessageType type);

    /// <param name="token">Proves to the server that it expects this player; never log it.</param>
    void Connect(string token = "");

    void Disconnect();

    /// <summary>Ends the connection for good and removes all that the server has spawned here.</summary>
    void Shutdown();

    /// <summary>Sends a message, which may consist of its type alone.</summary>
    void Send(NetworkMessageType type, INetworkMessage? message = null);
}
