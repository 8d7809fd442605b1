using Google.Protobuf;
using Orvalis.Platform.Account;

namespace Orvalis.Platform.Metagame;

/// <summary>A mock that answers some routes as a test or a game wants, and leaves all else to another client.</summary>
public sealed class MockMetagameClient(IMetagameClient? fallbackClient = null) : IMetagameClient
{
    private readonly IMetagameClient _fallbackClient = fallbackClient ?? new DefaultFallbackMetagameClient();
    private readonly Dictionary<string, Func<object, IMessage?>> _routes = [];
    private readonly Dictionary<string, Action<IMessage>> _subscriptions = [];

    public IMetagameClientStatusHandler? StatusHandler
    {
        get => _fallbackClient.StatusHandler;
        set => _fallbackClient.StatusHandler = value;
    }

    /// <summary>Not the other client's account, which stays as it is.</summary>
    public PlayerAccount? Account { get; set; }

    public bool IsConnected => _fallbackClient.IsConnected;

    /// <param name="answer">Gets what was asked.</param>
    public MockMetagameClient MockRoute(string route, Func<object, IMessage?> answer)
    {
        _routes.Add(route, answer);
        return this;
    }

    /// <summary>Simulates a push of a server.</summary>
    public void Push(string route, IMessage message) => _subscriptions[route](message);

    public void Connect() => _fallbackClient.Connect();

    public void Reconnect() => _fallbackClient.Reconnect();

    public void Disconnect() => _fallbackClient.Disconnect();

    public void ForceDisconnect() => _fallbackClient.ForceDisconnect();

    public Task<Result<T>> Request<T>(string route, object parameters) =>
        _routes.TryGetValue(route, out var answer) ? Task.FromResult(Result<T>.Success((T)answer(parameters)!)) : _fallbackClient.Request<T>(route, parameters);

    public void Subscribe<T>(string route, Action<T> callback)
    {
        _subscriptions[route] = message => callback((T)message);
        _fallbackClient.Subscribe(route, callback);
    }

    public void Unsubscribe(string route)
    {
        _subscriptions.Remove(route);
        _fallbackClient.Unsubscribe(route);
    }

    public void Dispose() => _fallbackClient.Dispose();
}
