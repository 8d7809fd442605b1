using NQuenda.Protos;

namespace NQuenda;

/// <summary>The transport between servers: it tells them of each other and carries their calls (RPC).</summary>
public interface IClusterNative
{
    /// <summary>Joins; false when that was not possible.</summary>
    /// <param name="self">Who joins.</param>
    /// <param name="matchResponse">Answers calls, several at a time and on any thread.</param>
    /// <param name="onServer">Hears who comes and goes, one after the other on any thread, and waits for nobody. At first it hears who is there already.</param>
    Task<bool> Initialize(Server self, Func<Request, Task<Response>> matchResponse, Action<ServiceDiscoveryAction, Server> onServer);

    /// <summary>Calls another server. An answer that fails to come is one with an error: "QND-504" when it took too long, "QND-404" when nobody is there.</summary>
    /// <param name="token">Cancelled when nobody waits for the answer any more; a call that has not left by then never does.</param>
    Task<Response> Rpc(string serverId, Request request, CancellationToken token);

    /// <summary>Leaves when the calls that were taken are answered. The listener is not called any more.</summary>
    Task Terminate();
}
