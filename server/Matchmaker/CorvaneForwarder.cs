using Engine;
using Engine.Loop;

namespace Taloran.Server.Matchmaker;

/// <summary>Reports to the room scheduler, which can also ask this server to shut down.</summary>
public sealed class CorvaneForwarder : IStatusForwarder
{
    private readonly EngineHost _host;
    private readonly CorvaneClient _client;
    private readonly Action _onTerminating;
    private bool _terminating;

    /// <param name="onTerminating">Called when the scheduler wants the server to shut down.</param>
    public CorvaneForwarder(EngineHost host, Defines defines, CorvaneClient client, Action onTerminating)
    {
        (_host, _client, _onTerminating) = (host, client, onTerminating);
        client.Initialize(Terminate).Detach();
        KeepPinging(defines.PingInterval).Detach();
    }

    public void SendReady() => _client.UpdateStatus(CorvaneClient.Status.Ready).Detach();

    public void SendOccupied() => _client.UpdateStatus(CorvaneClient.Status.Occupied).Detach();

    public void SendTerminated() => _client.UpdateStatus(CorvaneClient.Status.Terminated).Detach();

    private async Task KeepPinging(int interval)
    {
        while (!_terminating)
        {
            await _host.Delay(interval);
            _client.Ping().Detach();
        }
    }

    private void Terminate()
    {
        // The scheduler may repeat its request to shut down in every response.
        if (_terminating)
            return;
        _terminating = true;
        _client.UpdateStatus(CorvaneClient.Status.Terminating).Detach();
        _onTerminating();
    }
}
