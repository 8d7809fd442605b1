using Orvalis.Platform.Account;
using Quenda;

namespace Orvalis.Platform.Metagame;

/// <summary>A client of the metagame servers.</summary>
public interface IMetagameClient : IMetagameRequester, IDisposable
{
    /// <summary>Gets the events of the connection.</summary>
    IMetagameClientStatusHandler? StatusHandler { get; set; }

    /// <summary>The account that connects.</summary>
    PlayerAccount? Account { get; set; }

    bool IsConnected { get; }

    bool IsDisconnected => !IsConnected;

    void Connect();

    /// <summary>Connects as the one who connected last.</summary>
    void Reconnect();

    /// <summary>Ends the connection without a word.</summary>
    void Disconnect();

    /// <summary>Ends the connection as if it were lost.</summary>
    void ForceDisconnect();

    void Subscribe<T>(string route, Action<T> callback);

    void Unsubscribe(string route);

    /// <summary>Lets the status handler hear nothing more; subscriptions by route stay.</summary>
    void ClearCallbacks() => StatusHandler = null;

    /// <summary>Ends the client for good.</summary>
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
