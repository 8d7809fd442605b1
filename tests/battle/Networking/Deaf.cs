using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Battle.Tests.Networking;

/// <summary>The end of a line that listens to nothing.</summary>
internal sealed class Deaf : ITransportListener
{
    public bool Connected { get; private set; }

    public int Connection { get; private set; }

    public void OnConnected(int connection) => (Connected, Connection) = (true, connection);

    public void OnReceived(int connection, ReadOnlySpan<byte> data)
    {
    }

    public void OnDisconnected(int connection) => Connected = false;
}
