using Engine;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Lingering close: keeps the lines that players have left until their last words have arrived.</summary>
internal sealed class Farewells : IDisposable
{
    private readonly List<ITransport> _transports = [];

    public void Add(EngineHost host, ITransport transport, int connection)
    {
        transport.Listener = new Nobody();
        // Should the program end now, at least one try was made.
        transport.Flush();
        host.Receiving += Update;
        _transports.Add(transport);

        void Update()
        {
            transport.Update(host.FrameTime);
            transport.Flush();
            if (!float.IsPositiveInfinity(transport.Silence(connection)))
                return;
            host.Receiving -= Update;
            _transports.Remove(transport);
            transport.Stop();
        }
    }

    public void Dispose()
    {
        foreach (var transport in _transports)
            transport.Stop();
    }

    private sealed class Nobody : ITransportListener
    {
        public void OnConnected(int connection)
        {
        }

        public void OnReceived(int connection, ReadOnlySpan<byte> data)
        {
        }

        public void OnDisconnected(int connection)
        {
        }
    }
}
