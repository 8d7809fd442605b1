using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Battle.Tests.Networking;

/// <summary>A listener that ignores all data and only keeps track of its connection.</summary>
internal sealed class TestTransportListener : ITransportListener
{
    public bool Connected { get; private set; }

    public int Connection { get; private set; }

    public void OnConnected(int connectionId) => (Connected, Connection) = (true, connectionId);

    public void OnReceived(int connectionId, ReadOnlySpan<byte> data)
    {
    }

    public void OnDisconnected(int connectionId) => Connected = false;
}
