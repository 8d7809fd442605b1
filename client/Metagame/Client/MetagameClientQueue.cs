using Engine;
using Engine.Loop;
using Google.Protobuf;
using Logging;
using Taloran.Shared.Protos;
using Taloran.Shared.Util;

namespace Taloran.Client.Metagame.Client;

/// <summary>
/// Sends requests to the servers. Most are sent one by one so that they arrive in order, but independent requests do not wait for
/// others. Retries failed requests with backoff. If an important request fails for good, drops all pending ones and closes the
/// connection.
/// </summary>
public sealed class MetagameClientQueue
{
    private const string LogTag = "MetagameClientQueue";
    private const int Timeout = 10;
    private const int MaxBackoff = 8;

    private readonly EngineHost _host = EngineHost.Current!;
    private readonly MetagameClient _client;
    private readonly AccountConnection _connection;
    private readonly Queue<MetagameRequest> _requestQueue = new();
    private readonly HashSet<MetagameRequest> _independentRequests = [];

    public MetagameClientQueue(MetagameClient client, AccountConnection connection)
    {
        (_client, _connection) = (client, connection);
        connection.PhaseChanged += phase =>
        {
            // Drops pending requests when the connection is lost or the account is loaded again, because the loaded account may already
            // include their effects.
            if (phase != ConnectionPhase.Loaded)
                Abort();
        };
    }

    /// <summary>The id of the latest request.</summary>
    public long LatestRequestId { get; private set; }

    /// <summary>Whether the queue contains a request on one of the given routes.</summary>
    public bool HasPendingRequest(params ReadOnlySpan<string> routes)
    {
        foreach (var request in _requestQueue)
        {
            if (routes.Contains(request.Route))
                return true;
        }
        return false;
    }

    /// <summary>Sends a request to the servers.</summary>
    /// <param name="failure">Called with an error code, unless the request was dropped.</param>
    public void Request<TRequest, TResponse>(
        MetagameRoute<TRequest, TResponse> route,
        TRequest message,
        Action<TResponse>? success = null,
        Action<string>? failure = null)
        where TRequest : IMessage<TRequest>, new()
        where TResponse : IMessage<TResponse>, new()
    {
        var request = new MetagameRequest(++LatestRequestId, route.Name, route.MaxRetries, route.EndsConnection, failure);
        request.Block = () => _client.Request(
            route,
            message,
            Timeout,
            reply => Succeed(request, () => success?.Invoke(reply)),
            (code, _) => Fail(request, code));
        // While the player signs in, even independent requests wait in the queue, behind the one that signs in.
        if (route.OffQueue && _connection.Phase != ConnectionPhase.SigningIn)
        {
            _independentRequests.Add(request);
            request.Send();
            return;
        }
        _requestQueue.Enqueue(request);
        if (_requestQueue.Count == 1)
            request.Send();
    }

    /// <summary>Drops all requests without calling their callbacks.</summary>
    public void Abort()
    {
        Logger.LogWarn(LogTag, "Aborting client requests.");
        foreach (var request in _requestQueue.Concat(_independentRequests))
            request.Block = null;
        _requestQueue.Clear();
        _independentRequests.Clear();
    }

    private void Succeed(MetagameRequest request, Action success)
    {
        if (request.WasCancelled)
            return;
        try
        {
            success();
        }
        finally
        {
            Finish(request);
        }
    }

    private void Fail(MetagameRequest request, string code)
    {
        if (request.WasCancelled)
            return;
        if (_client.IsConnected && request.Retries < request.MaxRetries && !ApiErrorCodes.IsFinal(code))
        {
            RetryLater(request).Detach();
            return;
        }
        try
        {
            // Calls back before it disconnects so that the caller can tell a rejection from a lost connection.
            request.Failure?.Invoke(code);
        }
        finally
        {
            if (_client.IsConnected && !request.EndsConnection(code))
                Finish(request);
            else
                GiveUp();
        }
    }

    private async Task RetryLater(MetagameRequest request)
    {
        var seconds = NetworkUtils.CalculateRetryBackoff(++request.Retries, MaxBackoff);
        Logger.LogInfo(LogTag, $"Scheduling retry #{request.Retries} of R#{request.Identifier} to {seconds} seconds from now");
        await _host.Delay(seconds * 1000, _client.CancellationToken);
        request.Send();
    }

    private void GiveUp()
    {
        Abort();
        if (_client.IsConnected)
            _client.ForceDisconnect();
    }

    private void Finish(MetagameRequest request)
    {
        _independentRequests.Remove(request);
        if (_requestQueue.TryPeek(out var first) && first == request)
        {
            _requestQueue.Dequeue();
            if (_requestQueue.TryPeek(out var next))
                next.Send();
        }
    }

    /// <summary>A request that was sent or is waiting in the queue.</summary>
    private sealed record MetagameRequest(long Identifier, string Route, int MaxRetries, Func<string, bool> EndsConnection, Action<string>? Failure)
    {
        /// <summary>Sends the request. Null if the request was dropped.</summary>
        public Action? Block { get; set; }

        public int Retries { get; set; }

        public bool WasCancelled => Block == null;

        public void Send() => Block?.Invoke();
    }
}
