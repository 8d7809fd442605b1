using Google.Protobuf;
using Orvalis.Platform.Account;

namespace Orvalis.Platform.Metagame;

/// <summary>
/// Responds to the routes that <see cref="MockMetagameClientBuilder"/> defines, and passes everything else to another
/// client.
/// </summary>
internal sealed class MockMetagameClient : IMetagameClient
{
    public Dictionary<string, Func<object, IMessage?>> Routes { get; } = [];

    public Dictionary<string, Action<IMessage>> Subscriptions { get; } = [];

    public IMetagameClientStatusHandler? StatusHandler
    {
        get => FallbackClient.StatusHandler;
        set => FallbackClient.StatusHandler = value;
    }

    public IMetagameClient FallbackClient { get; set; } = new DefaultFallbackMetagameClient();

    /// <summary>Not passed on to the fallback client, which has its own account.</summary>
    public PlayerAccount? Account { get; set; }

    public bool IsConnected => FallbackClient.IsConnected;

    public bool IsDisconnected => FallbackClient.IsDisconnected;

    public void Connect() => FallbackClient.Connect();

    public void Reconnect() => FallbackClient.Reconnect();

    public void Disconnect() => FallbackClient.Disconnect();

    public void ForceDisconnect() => FallbackClient.ForceDisconnect();

    public Task<Result<T>> Request<T>(string route, object parameters) =>
        Routes.TryGetValue(route, out var respond) ? Task.FromResult(Result<T>.Success((T)respond(parameters)!)) : FallbackClient.Request<T>(route, parameters);

    public void Subscribe<T>(string route, Action<T> callback)
    {
        Subscriptions[route] = message => callback((T)message);
        FallbackClient.Subscribe(route, callback);
    }

    public void Unsubscribe(string route)
    {
        Subscriptions.Remove(route);
        FallbackClient.Unsubscribe(route);
    }

    public void Dispose() => FallbackClient.Dispose();
}

/// <summary>Configures a mock client, even while a game is using the client.</summary>
public sealed class MockMetagameClientBuilder
{
    private readonly MockMetagameClient _client = new();

    /// <summary>Handles everything that is not mocked.</summary>
    public IMetagameClient FallbackClient
    {
        get => _client.FallbackClient;
        set => _client.FallbackClient = value;
    }

    /// <summary>The subscribers by route. Calling one simulates a push message from a server.</summary>
    public IReadOnlyDictionary<string, Action<IMessage>> Subscriptions => _client.Subscriptions;

    /// <param name="answer">Receives the parameters of a request and returns the response.</param>
    public MockMetagameClientBuilder MockRoute(string route, Func<object, IMessage?> answer)
    {
        _client.Routes.Add(route, answer);
        return this;
    }

    public IMetagameClient Build() => _client;
}
