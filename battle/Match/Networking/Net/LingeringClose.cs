using Engine;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>
/// Lingering close: keeps connections open after players have left, until their last messages are acknowledged or time out.
/// Delays the exit of the program as well.
/// </summary>
internal sealed class LingeringClose : IDisposable
{
    private readonly List<ITransport> _transports = [];

    public void Add(EngineHost host, ITransport transport, int connectionId)
    {
        var closed = new TaskCompletionSource();
        transport.Listener = new Closer(transport);
        // Sends the last messages at least once, in case the host is no longer updated.
        transport.Flush();
        host.Application.DelayExitUntil(closed.Task);
        host.Receiving += Update;
        _transports.Add(transport);

        void Update()
        {
            transport.Update(host.FrameTime);
            transport.Flush();
            if (!float.IsPositiveInfinity(transport.SecondsSinceReceived(connectionId)))
                return;
            host.Receiving -= Update;
            _transports.Remove(transport);
            transport.Stop();
            closed.SetResult();
        }
    }

    public void Dispose()
    {
        foreach (var transport in _transports)
            transport.Stop();
    }

    private sealed class Closer(ITransport transport) : ITransportListener
    {
        // The player left while the connection was still being established, so nothing else would close it.
        public void OnConnected(int connectionId) => transport.Disconnect(connectionId);

        public void OnReceived(int connectionId, ReadOnlySpan<byte> data)
        {
        }

        public void OnDisconnected(int connectionId)
        {
        }
    }
}
