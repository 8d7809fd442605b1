using Engine.Loop;
using Quenda;

namespace Orvalis.Platform.Metagame;

/// <summary>Converts the callbacks of a connection to events, for games that only need some of them.</summary>
public sealed class MetagameClientStatusEventHandler : IMetagameClientStatusHandler
{
    public event Action<IMetagameClient>? OnConnectedEvent;

    public event Action<IMetagameClient, NetworkError?>? OnFailedToConnectEvent;

    public event Action<IMetagameClient>? OnReconnectedEvent;

    public event Action<IMetagameClient, NetworkError?>? OnDisconnectedEvent;

    public event Action<IMetagameClient>? OnKickedEvent;

    public void OnConnected(IMetagameClient client) => OnConnectedEvent.Raise(client);

    public void OnFailedToConnect(IMetagameClient client, NetworkError? error) => OnFailedToConnectEvent.Raise(client, error);

    public void OnReconnected(IMetagameClient client) => OnReconnectedEvent.Raise(client);

    public void OnDisconnected(IMetagameClient client, NetworkError? error) => OnDisconnectedEvent.Raise(client, error);

    public void OnKicked(IMetagameClient client) => OnKickedEvent.Raise(client);
}
