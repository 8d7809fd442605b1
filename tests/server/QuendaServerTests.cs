using NQuenda;
using NQuenda.Protos;
using Taloran.Server.Quenda;
using Taloran.Shared.Protos;

namespace Taloran.Server.Tests;

public sealed class QuendaServerTests : IClusterNative
{
    [Fact]
    public async Task Account_server_that_does_not_respond_is_not_called_again()
    {
        var server = new QuendaServer(new Defines(static _ => null), this);
        await server.Initialize();
        var failures = 0;
        for (var call = 0; call < 40; call++)
        {
            try
            {
                await server.RPC<SimpleResponse>(new Route("matchRemote", "endMatch"), new EndMatchRequest());
            }
            catch (QuendaTimeoutException)
            {
                failures++;
            }
        }

        Assert.InRange(failures, 0, 1);
    }

    Task<bool> IClusterNative.Initialize(NQuenda.Server self, Func<Request, Task<Response>> answer, Action<ServiceDiscoveryAction, NQuenda.Server> onServer)
    {
        foreach (var id in (string[])["gone", "there"])
            onServer(ServiceDiscoveryAction.ServerAdded, new NQuenda.Server(id, "metagame", """{ "stack": "default" }""", "here"));
        return Task.FromResult(true);
    }

    Task<Response> IClusterNative.Rpc(string serverId, Request request, CancellationToken token) =>
        Task.FromResult(serverId == "gone" ? new Response { Error = new NQuenda.Protos.Error { Code = "QND-504" } } : new Response());

    Task IClusterNative.Terminate() => Task.CompletedTask;
}
