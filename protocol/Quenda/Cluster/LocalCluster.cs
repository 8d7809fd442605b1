/*
 * Connects servers through a shared dictionary of members instead of a network. Each member adds
 * itself in Initialize, finds others by id in Rpc and removes itself in Terminate. One lock guards
 * the dictionary and is also held during the reports of joining and leaving servers, so these
 * arrive one at a time and in the same order as the changes.
 */
using NQuenda.Protos;

namespace NQuenda;

/// <summary>A cluster of servers that run in one process.</summary>
public sealed class LocalCluster
{
    private readonly Lock _lock = new();
    private readonly Dictionary<string, Member> _members = [];

    /// <summary>Creates the transport for one server of the cluster.</summary>
    /// <param name="serverTypes">The types of servers to report to it.</param>
    public IClusterNative CreateMember(params string[] serverTypes) => new Member(this, serverTypes);

    private sealed class Member(LocalCluster cluster, string[] serverTypes) : IClusterNative
    {
        private Server _self = null!;
        private Func<Request, Task<Response>> _handler = null!;
        private Action<ServiceDiscoveryAction, Server> _onServer = null!;

        public Task<bool> Initialize(Server self, Func<Request, Task<Response>> answer, Action<ServiceDiscoveryAction, Server> onServer)
        {
            (_self, _handler, _onServer) = (self, answer, onServer);
            lock (cluster._lock)
            {
                // The fields are set before this, because other members can call the handler as
                // soon as the member is in the dictionary. If the id is taken, nobody is notified.
                if (!cluster._members.TryAdd(self.Id, this))
                    return Task.FromResult(false);
                foreach (var other in cluster._members.Values.Where(other => other != this))
                {
                    OnServerChanged(ServiceDiscoveryAction.ServerAdded, other._self);
                    other.OnServerChanged(ServiceDiscoveryAction.ServerAdded, self);
                }
            }
            return Task.FromResult(true);
        }

        public Task<Response> Rpc(string serverId, Request request, CancellationToken token)
        {
            Member? called;
            lock (cluster._lock)
                called = cluster._members.GetValueOrDefault(serverId);
            // The handler runs on the thread pool and outside the lock, so it neither holds up the
            // caller nor blocks joining and leaving. If it throws, the returned task fails.
            return called == null
                ? Task.FromResult(ErrorCodes.CreateResponse(ErrorCodes.NotFound, $"there is no server {serverId}"))
                : Task.Run(() => called._handler(request));
        }

        public Task Terminate()
        {
            lock (cluster._lock)
            {
                // A second call finds nothing to remove, so the others are notified only once.
                if (cluster._members.Remove(_self.Id))
                {
                    foreach (var other in cluster._members.Values)
                        other.OnServerChanged(ServiceDiscoveryAction.ServerRemoved, _self);
                }
            }
            return Task.CompletedTask;
        }

        private void OnServerChanged(ServiceDiscoveryAction action, Server server)
        {
            if (serverTypes.Contains(server.Type))
                _onServer(action, server);
        }
    }
}
