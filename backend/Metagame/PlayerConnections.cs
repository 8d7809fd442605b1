using System.Collections.Concurrent;
using Google.Protobuf;
using Microsoft.AspNetCore.Connections;
using Taloran.Backend.Matchmaking;
using Taloran.Shared.Protos;

namespace Taloran.Backend.Metagame;

/// <summary>All game connections. Closes those that have timed out.</summary>
internal sealed class PlayerConnections(RouteTable routes) : ConnectionHandler
{
    private const int SignInTimeoutMilliseconds = 15_000;

    private readonly ConcurrentDictionary<PlayerConnection, bool> _connections = [];
    private long _lastDisconnect = Environment.TickCount64;

    /// <summary>Raised when a connection ends, just before it is removed: <see cref="AreOthersOnline"/> still counts it.</summary>
    public event Action<IPlayerConnection>? Disconnected;

    /// <summary>How long the server has had no clients connected.</summary>
    public TimeSpan IdleTime => _connections.IsEmpty ? TimeSpan.FromMilliseconds(Environment.TickCount64 - _lastDisconnect) : TimeSpan.Zero;

    /// <summary>Whether any player except the given one is signed in.</summary>
    public bool AreOthersOnline(string account) => _connections.Keys.Any(connection => connection.Account is { } other && other != account);

    /// <summary>Sends a message to all connected clients of a player.</summary>
    public void Push<T>(string account, MetagamePush<T> push, T message) where T : IMessage<T>, new()
    {
        foreach (var connection in _connections.Keys.Where(connection => connection.Account == account))
            ((IPlayerConnection)connection).Push(push, message);
    }

    public override async Task OnConnectedAsync(ConnectionContext connection)
    {
        var playerConnection = new PlayerConnection(connection, routes);
        _connections[playerConnection] = true;
        try
        {
            await playerConnection.Run();
        }
        finally
        {
            Disconnected?.Invoke(playerConnection);
            _connections.TryRemove(playerConnection, out _);
            _lastDisconnect = Environment.TickCount64;
        }
    }

    public void CloseTimedOut()
    {
        foreach (var connection in _connections.Keys)
        {
            if (connection.HasTimedOut || connection.Account == null && Environment.TickCount64 - connection.ConnectedAt > SignInTimeoutMilliseconds)
                connection.Close();
        }
    }
}
