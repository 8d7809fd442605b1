using Engine;
using Orvalis.Platform.Account;

namespace Orvalis.Platform.Metagame;

/// <summary>Simulates latency: delays the responses of another client but keeps their order, to test a game on a slow connection.</summary>
/// <param name="latency">The minimum delay of each response in seconds.</param>
/// <param name="variance">The maximum random delay that is added to the latency, in seconds.</param>
public sealed class MetagameClientThrottle(IMetagameClient client, float latency, float variance) : IMetagameClient
{
    private const double MinGap = 0.02;

    private readonly EngineHost _host = EngineHost.Current!;
    private DateTimeOffset _lastDelivery;

    public IMetagameClientStatusHandler? StatusHandler
    {
        get => client.StatusHandler;
        set => client.StatusHandler = value;
    }

    /// <summary>Not passed on to the wrapped client, which has its own account.</summary>
    public PlayerAccount? Account { get; set; }

    public bool IsConnected => client.IsConnected;

    public bool IsDisconnected => client.IsDisconnected;

    public void Connect() => client.Connect();

    public void Reconnect() => client.Reconnect();

    public void Disconnect() => client.Disconnect();

    public void ForceDisconnect() => client.ForceDisconnect();

    public async Task<Result<T>> Request<T>(string route, object parameters)
    {
        var response = client.Request<T>(route, parameters);
        var now = _host.Settings.Clock.GetUtcNow();
        var wait = Math.Max((_lastDelivery - now).TotalSeconds, 0);
        var delay = Math.Max(latency + variance * Random.Shared.NextDouble(), wait + MinGap);
        _lastDelivery = now.AddSeconds(delay);
        await _host.Delay(delay * 1000);
        return await response;
    }

    public void Subscribe<T>(string route, Action<T> callback) => client.Subscribe(route, callback);

    public void Unsubscribe(string route) => client.Unsubscribe(route);

    public void Dispose() => client.Dispose();
}
