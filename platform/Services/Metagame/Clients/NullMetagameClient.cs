using Orvalis.Platform.Account;

namespace Orvalis.Platform.Metagame;

/// <summary>Null object that does nothing and returns a success without a value for each request.</summary>
public sealed class NullMetagameClient : IMetagameClient
{
    public IMetagameClientStatusHandler? StatusHandler { get; set; }

    public PlayerAccount? Account { get; set; }

    public bool IsConnected => false;

    public bool IsDisconnected => false;

    public void Connect()
    {
    }

    public void Reconnect()
    {
    }

    public void Disconnect()
    {
    }

    public void ForceDisconnect()
    {
    }

    public Task<Result<T>> Request<T>(string route, object parameters) => Task.FromResult(Result<T>.Success(default!));

    public void Subscribe<T>(string route, Action<T> callback)
    {
    }

    public void Unsubscribe(string route)
    {
    }

    public void Dispose()
    {
    }
}
