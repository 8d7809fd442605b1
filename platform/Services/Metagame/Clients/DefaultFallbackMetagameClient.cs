using Orvalis.Platform.Account;

namespace Orvalis.Platform.Metagame;

/// <summary>A stub that pretends to connect and rejects all requests. <see cref="Disconnect"/> also notifies the status handler.</summary>
public sealed class DefaultFallbackMetagameClient : IMetagameClient
{
    public IMetagameClientStatusHandler? StatusHandler { get; set; }

    public PlayerAccount? Account { get; set; }

    public bool IsConnected { get; private set; }

    public void Connect()
    {
        IsConnected = true;
        StatusHandler?.OnConnected(this);
    }

    public void Reconnect()
    {
        IsConnected = true;
        StatusHandler?.OnReconnected(this);
    }

    public void Disconnect()
    {
        IsConnected = false;
        StatusHandler?.OnDisconnected(this, null);
    }

    public void ForceDisconnect() => Disconnect();

    public Task<Result<T>> Request<T>(string route, object parameters) =>
        Task.FromResult(Result<T>.Error(new MetagameServerError("404", "Route mock not found")));

    public void Subscribe<T>(string route, Action<T> callback)
    {
    }

    public void Unsubscribe(string route)
    {
    }

    public void Dispose() => StatusHandler = null;
}
