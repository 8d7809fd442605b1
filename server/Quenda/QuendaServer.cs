using Google.Protobuf;
using Logging;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using NQuenda;
using NQuenda.Metrics;

namespace Taloran.Server.Quenda;

/// <summary>Connects this server to the cluster: finds the account servers of its stack and calls them.</summary>
/// <param name="defines">The server's settings.</param>
/// <param name="native">The transport between the servers.</param>
public sealed class QuendaServer(Defines defines, IClusterNative native)
{
    private const string LogTag = "QuendaServer";
    private const string MetagameType = "metagame";

    private readonly QuendaCluster _cluster = new(native);
    private readonly Lock _lock = new();
    private readonly List<string> _peers = [];
    private string? _unresponsivePeer;

    /// <summary>Raised on any thread when an account server joins the cluster, and at first for each existing one.</summary>
    public event Action? OnPeerAdded;

    /// <summary>Receives the metrics of this server.</summary>
    public MetricsReporters Metrics => _cluster.Metrics;

    /// <summary>Creates a server for a cluster that can span several computers.</summary>
    public static QuendaServer OverNetwork(Defines defines) => new(defines, new NatsCluster(
        new NatsConfig(defines.NatsUrl), new SDConfig(defines.EtcdUrl, defines.EtcdPrefix, [MetagameType])));

    /// <summary>Joins the cluster. Throws if that fails.</summary>
    public async Task Initialize()
    {
        Logger.LogInfo(LogTag, $"Quenda Server ID: {defines.ServerId}");
        await _cluster.Initialize(new NQuenda.Server(defines.ServerId, "game", "{}", Environment.MachineName), OnServer);
        if (!defines.StatsdEnabled)
            return;
        Metrics.AddMetricReporter(new StatsdMetricsReporter(defines.StatsdHost, defines.StatsdPort, defines.StatsdPrefix, new Dictionary<string, string>
        {
            ["game"] = "brambletaloran",
            ["serverType"] = "game",
            ["stack"] = defines.Stack,
        }));
        Logger.LogInfo(LogTag, $"Added statsd as metrics reporter {defines.StatsdHost}:{defines.StatsdPort} with prefix {defines.StatsdPrefix}");
    }

    /// <summary>Registers a method that other servers can call. It runs on any thread.</summary>
    public void RegisterRemote<TRequest, TReply>(string name, Func<TRequest, Task<TReply>> method)
        where TRequest : IMessage<TRequest>, new()
        where TReply : IMessage =>
        _cluster.RegisterRemote(name, method);

    /// <summary>Calls a method of any account server.</summary>
    public async Task<T> RPC<T>(Route route, IMessage msg) where T : IMessage<T>, new()
    {
        var peer = ChoosePeer(route);
        Logger.LogInfo(LogTag, $"Sending RPC to server {peer} on route {route}");
        try
        {
            return await _cluster.Rpc<T>(peer, route, msg);
        }
        catch (Exception error) when (error is QuendaRouteNotFoundException or QuendaTimeoutException)
        {
            lock (_lock)
                _unresponsivePeer = peer;
            throw;
        }
    }

    public Task Terminate() => _cluster.Terminate();

    private string ChoosePeer(Route route)
    {
        lock (_lock)
        {
            // Avoids the last server that did not respond, if there is another one. A server that was killed stays in the list for
            // a while.
            var others = _peers.FindAll(peer => peer != _unresponsivePeer);
            var peers = others.Count > 0 ? others : _peers;
            return peers.Count > 0 ? peers[Random.Shared.Next(peers.Count)] : throw new InvalidOperationException($"No peers found to send RPC {route}.");
        }
    }

    private void OnServer(ServiceDiscoveryAction action, NQuenda.Server server)
    {
        if (server.Type != MetagameType || server.Metadata.Length == 0)
        {
            Logger.LogWarn(LogTag, $"Ignoring server type {server.Type}");
            return;
        }
        if (!TryReadStack(server.Metadata, out var stack))
            return;
        if (stack != defines.Stack)
        {
            Logger.LogWarn(LogTag, $"Server from different stack {stack}");
            return;
        }
        var added = action == ServiceDiscoveryAction.ServerAdded;
        lock (_lock)
        {
            if (added)
                _peers.Add(server.Id);
            else
                _peers.Remove(server.Id);
            Logger.LogInfo(LogTag, $"{(added ? "Added" : "Removed")} server with ID: {server.Id}, {_peers.Count} servers registered");
        }
        if (added)
            OnPeerAdded?.Invoke();
    }

    private static bool TryReadStack(string metadata, out string? stack)
    {
        stack = null;
        try
        {
            stack = (string?)JObject.Parse(metadata)["stack"];
            return true;
        }
        catch (Exception error) when (error is JsonException or ArgumentException)
        {
            return false;
        }
    }
}
