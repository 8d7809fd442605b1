using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Taloran.Shared.Game.Networking;

/// <summary>A player's connection to the server that runs the battle. It cannot be used again after <see cref="Shutdown"/>.</summary>
public interface INetworkClient
{
    event Action? OnConnected;

    event Action? OnDisconnected;

    event Action? OnError;

    /// <summary>The server's clock, or null if it has not arrived yet.</summary>
    INetworkClock? NetworkClock { get; }

    bool Connected { get; }

    int ConnectionId { get; }

    /// <summary>The round-trip time to the server in milliseconds, or null if it is unknown.</summary>
    int? Ping { get; }

    /// <summary>Allows the server to create objects from a template on this client.</summary>
    void RegisterSpawnable(Template template);

    /// <summary>Sets how this client creates and removes its copies of the server's objects with the given template.</summary>
    /// <param name="template">The template of the server's object.</param>
    /// <param name="spawn">Receives the position and the template's network id. Can return null to ignore the object.</param>
    /// <param name="unspawn">Removes the object. By default, it is destroyed.</param>
    void RegisterCustomSpawnable(Template template, Func<Vector3, string, SceneObject?> spawn, Action<SceneObject>? unspawn = null);

    void RegisterCustomHandler(NetworkMessageType type, Action handler);

    void RegisterCustomHandler<T>(NetworkMessageType type, Action<T> handler) where T : INetworkMessage, new();

    void UnregisterCustomHandler(NetworkMessageType type);

    /// <param name="token">Proves to the server that this player belongs to the battle. Never log it.</param>
    void Connect(string token = "");

    void Disconnect();

    /// <summary>Ends the connection permanently and removes everything that the server has created on this client.</summary>
    void Shutdown();

    /// <summary>Sends a message of the given type. If <paramref name="message"/> is null, only the type is sent.</summary>
    void Send(NetworkMessageType type, INetworkMessage? message = null);
}
