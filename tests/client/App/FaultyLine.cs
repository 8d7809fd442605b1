using Engine;
using Google.Protobuf;
using Quenda;

namespace Taloran.Client.Tests;

/// <summary>A line on which requests fail now and then: some never leave, and with some the line breaks before the answer comes.</summary>
public sealed class FaultyLine(IQuendaClient line, Random random) : IQuendaClient
{
    private readonly EngineHost _host = EngineHost.Current!;

    public event Action<QuendaNetWorkState, NetworkError?>? NetWorkStateChangedEvent
    {
        add => line.NetWorkStateChangedEvent += value;
        remove => line.NetWorkStateChangedEvent -= value;
    }

    /// <summary>How likely a request fails.</summary>
    public double FaultChance { get; set; }

    /// <summary>The requests that nobody has answered yet.</summary>
    public int Waiting { get; private set; }

    public int Quality => line.Quality;

    public QuendaClientState State => line.State;

    public ISerializerFactory SerializerFactory
    {
        get => line.SerializerFactory;
        set => line.SerializerFactory = value;
    }

    public void Connect(string host, int port, string? handshakeOpts = null) => line.Connect(host, port, handshakeOpts);

    public void Connect(string host, int port, IReadOnlyDictionary<string, string> handshakeOpts) => line.Connect(host, port, handshakeOpts);

    public void Request<T>(string route, IMessage msg, int timeout, Action<T> action, Action<QuendaError>? errorAction) => Request(route, msg, action, errorAction, timeout);

    public void Request<T>(string route, object msg, Action<T> action, Action<QuendaError>? errorAction, int timeout = IQuendaClient.WithoutTimeout)
    {
        var fault = random.NextDouble() / FaultChance;
        if (fault < 0.8)
        {
            _host.Post(() => errorAction?.Invoke(new QuendaError("QcRcRequestTimeout", "The line is bad.")));
            return;
        }
        Waiting++;
        line.Request<T>(route, msg, answer => End(() => action(answer)), error => End(() => errorAction?.Invoke(error)), timeout);
        if (fault < 1)
            Disconnect();

        void End(Action then)
        {
            Waiting--;
            then();
        }
    }

    public void Notify(string route, object msg, int timeout = IQuendaClient.WithoutTimeout) => line.Notify(route, msg, timeout);

    public void OnRoute<T>(string route, Action<T> action) => line.OnRoute(route, action);

    public void OffRoute(string route) => line.OffRoute(route);

    public void Disconnect()
    {
        Waiting = 0;
        line.Disconnect();
    }

    public void ClearAllCallbacks()
    {
        Waiting = 0;
        line.ClearAllCallbacks();
    }

    public void RemoveAllOnRouteEvents() => line.RemoveAllOnRouteEvents();

    public void Dispose() => line.Dispose();
}
