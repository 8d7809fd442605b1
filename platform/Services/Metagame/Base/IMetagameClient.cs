using Orvalis.Platform.Account;
using Quenda;

namespace Orvalis.Platform.Metagame;

public interface IMetagameClient : IMetagameRequester, IDisposable
{
    /// <summary>Receives the events of the connection.</summary>
    IMetagameClientStatusHandler? StatusHandler { get; set; }

    PlayerAccount? Account { get; set; }

    bool IsConnected { get; }

    bool IsDisconnected => !IsConnected;

    void Connect();

    /// <summary>Connects again with the account of the last connection.</summary>
    void Reconnect();

    /// <summary>Ends the connection without notifying the status handler.</summary>
    void Disconnect();

    /// <summary>Ends the connection and notifies the status handler as if the connection had been lost.</summary>
    void ForceDisconnect();

    void Subscribe<T>(string route, Action<T> callback);

    void Unsubscribe(string route);

    /// <summary>Stops all calls to the status handler. Subscriptions to routes stay.</summary>
    void ClearCallbacks() => StatusHandler = null;

    /// <summary>Shuts down the client permanently.</summary>
    void Destroy() => Dispose();
}

public interface IMetagameClientStatusHandler
{
    void OnConnected(IMetagameClient client);

    void OnFailedToConnect(IMetagameClient client, NetworkError? error);

    void OnReconnected(IMetagameClient client);

    void OnDisconnected(IMetagameClient client, NetworkError? error);

    void OnKicked(IMetagameClient client);
}
