using System.Collections.Concurrent;
using System.Diagnostics;
using Google.Protobuf;
using Logging;
using NQuenda.Metrics;
using NQuenda.Protos;

namespace NQuenda;

/// <summary>Remote procedure calls between servers: a member of the cluster handles calls from others and makes its own.</summary>
/// <param name="native">The transport between the servers.</param>
public sealed class QuendaCluster(IClusterNative native)
{
    private const string LogTag = "QuendaCluster";

    private readonly ConcurrentDictionary<string, Func<ByteString, Task<ByteString>>> _remotes = new();
    private volatile bool _joined;
    private Task? _leaveTask;

    /// <summary>Receives the durations and delays of calls.</summary>
    public MetricsReporters Metrics { get; } = new();

    /// <summary>Joins the cluster. Throws if that fails.</summary>
    /// <param name="self">The server that joins.</param>
    /// <param name="onServer">Called on any thread when another server joins or leaves, and at first for each existing one.</param>
    public async Task Initialize(Server self, Action<ServiceDiscoveryAction, Server> onServer)
    {
        if (!await native.Initialize(self, HandleRequest, NotifyListener))
            throw new QuendaException("Initialization failed");
        _joined = true;

        void NotifyListener(ServiceDiscoveryAction action, Server server)
        {
            try
            {
                onServer(action, server);
            }
            catch (Exception error)
            {
                // An exception must not stop later changes from being reported.
                Logger.LogError(LogTag, $"The handler for joining and leaving servers failed for {server.Id}.", error);
            }
        }
    }

    /// <summary>Registers a method that other servers can call. It may run on several threads at the same time.</summary>
    /// <param name="name">The service and the method, joined by a dot.</param>
    public void RegisterRemote<TRequest, TReply>(string name, Func<TRequest, Task<TReply>> method)
        where TRequest : IMessage<TRequest>, new()
        where TReply : IMessage
    {
        var added = _remotes.TryAdd(name, async data =>
        {
            var request = new TRequest();
            request.MergeFrom(data);
            return (await method(request)).ToByteString();
        });
        if (!added)
            throw new QuendaException($"tried to register same remote twice! remote name: {name}");
        Logger.LogInfo(LogTag, $"registering remote {name}");
    }

    /// <summary>Calls a method of another server. Throws a <see cref="QuendaException"/> if that fails.</summary>
    /// <param name="token">Ends the call early, like a timeout.</param>
    public async Task<T> Rpc<T>(string serverId, Route route, IMessage msg, CancellationToken token = default) where T : IMessage<T>, new()
    {
        var watch = Stopwatch.StartNew();
        var message = new Msg { Route = route.ToString(), Data = msg.ToByteString() };
        var response = await SendRequest(serverId, new Request { Type = RPCType.User, Msg = message }, token);
        Metrics.ReportTimer(response.Error == null, message.Route, "rpc", response.Error?.Code ?? "", watch.Elapsed);
        if (response.Error is { } error)
        {
            var reason = $"({error.Code}: {error.Msg})";
            throw error.Code switch
            {
                ErrorCodes.Timeout => new QuendaTimeoutException($"Timeout on RPC call: {reason}"),
                ErrorCodes.NotFound => new QuendaRouteNotFoundException($"Route not found on RPC call: {reason}"),
                _ => new QuendaException($"RPC call failed: {reason}"),
            };
        }
        var reply = new T();
        reply.MergeFrom(response.Data);
        return reply;
    }

    /// <summary>Leaves the cluster. Only the first call has an effect.</summary>
    public Task Terminate() => _leaveTask ??= Leave();

    private async Task<Response> SendRequest(string serverId, Request request, CancellationToken token)
    {
        if (!_joined)
            return ErrorCodes.CreateResponse(ErrorCodes.Failed, "this server has not joined the cluster, or has left it");
        try
        {
            return await native.Rpc(serverId, request, token).WaitAsync(token);
        }
        catch (OperationCanceledException)
        {
            return ErrorCodes.CreateResponse(ErrorCodes.Timeout, $"{serverId} did not respond");
        }
    }

    private async Task Leave()
    {
        _joined = false;
        await native.Terminate();
        Metrics.Terminate();
    }

    private async Task<Response> HandleRequest(Request request)
    {
        var watch = Stopwatch.StartNew();
        var text = request.Msg?.Route ?? "";
        try
        {
            var route = Route.FromString(text);
            var name = $"{route.Service}.{route.Method}";
            // Despite its name, RPCType.User marks calls from other servers.
            var response = request.Type == RPCType.User && _remotes.TryGetValue(name, out var remote)
                ? await Call(remote)
                : ErrorCodes.CreateResponse(ErrorCodes.NotFound, $"remote/handler not found! remote/handler name: {name}");
            Metrics.ReportTimer(true, text, "handler", "", watch.Elapsed);
            return response;
        }
        catch (Exception error)
        {
            var cause = error.GetBaseException();
            Logger.LogError(LogTag, $"Exception thrown in handler, error:{cause.Message}");
            Metrics.ReportTimer(false, text, "handler", ErrorCodes.Failed, watch.Elapsed);
            return ErrorCodes.CreateResponse(ErrorCodes.Failed, cause.Message);
        }

        async Task<Response> Call(Func<ByteString, Task<ByteString>> remote)
        {
            Metrics.ReportMessageProccessDelay(text, "remote", watch.Elapsed);
            return new Response { Data = await remote(request.Msg!.Data) };
        }
    }
}
