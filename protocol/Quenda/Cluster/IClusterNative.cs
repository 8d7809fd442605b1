using NQuenda.Protos;

namespace NQuenda;

/// <summary>The transport between servers. It reports which servers exist and transmits their calls (RPC).</summary>
public interface IClusterNative
{
    /// <summary>Joins the cluster. Returns false if that fails.</summary>
    /// <param name="self">The server that joins.</param>
    /// <param name="answer">Handles calls from other servers. It may run on several threads at the same time.</param>
    /// <param name="onServer">
    /// Called when a server joins or leaves, and at first for each existing server. Calls come one at a time, on any thread, and
    /// must not block.
    /// </param>
    Task<bool> Initialize(Server self, Func<Request, Task<Response>> answer, Action<ServiceDiscoveryAction, Server> onServer);

    /// <summary>
    /// Calls another server. If there is no response, returns one with an error: "QND-504" after a timeout, or "QND-404" if there
    /// is no such server.
    /// </summary>
    /// <param name="token">
    /// Cancelled when the response is no longer needed. A call that is still waiting for a connection is then never sent.
    /// </param>
    Task<Response> Rpc(string serverId, Request request, CancellationToken token);

    /// <summary>
    /// Leaves the cluster. Calls that are already running still get their response if they finish in time. Joining and leaving
    /// servers are no longer reported.
    /// </summary>
    Task Terminate();
}
