using System.Net;
using System.Net.Sockets;

namespace Taloran.Battle.Tests.Networking;

/// <summary>
/// A UDP relay between players and a server. It drops all datagrams between <see cref="Cut"/> and <see cref="Restore"/>.
/// </summary>
internal sealed class UdpRelay(int serverPort) : IDisposable
{
    private readonly UdpClient _front = new(new IPEndPoint(IPAddress.Loopback, 0));
    private readonly Dictionary<IPEndPoint, UdpClient> _players = [];
    private bool _isCut;

    /// <summary>The first datagram from any player.</summary>
    public byte[]? FirstDatagram { get; private set; }

    public int Port => ((IPEndPoint)_front.Client.LocalEndPoint!).Port;

    public void Cut() => _isCut = true;

    /// <summary>Forwards datagrams again after <see cref="Cut"/>.</summary>
    /// <param name="withNewAddresses">Whether the players get new addresses, as after a restart of their router.</param>
    public void Restore(bool withNewAddresses)
    {
        _isCut = false;
        if (!withNewAddresses)
            return;
        Close();
        _players.Clear();
    }

    public void Forward()
    {
        foreach (var (from, data) in Receive(_front))
        {
            if (!_players.TryGetValue(from, out var socket))
                _players[from] = socket = new UdpClient("127.0.0.1", serverPort);
            FirstDatagram ??= data;
            socket.Send(data);
        }
        foreach (var (player, socket) in _players)
        {
            foreach (var (_, data) in Receive(socket))
                _front.Send(data, player);
        }
    }

    public void Dispose()
    {
        _front.Dispose();
        Close();
    }

    private void Close()
    {
        foreach (var socket in _players.Values)
            socket.Dispose();
    }

    private IEnumerable<(IPEndPoint From, byte[] Data)> Receive(UdpClient socket)
    {
        while (socket.Available > 0)
        {
            var from = new IPEndPoint(IPAddress.Any, 0);
            var data = socket.Receive(ref from);
            if (!_isCut)
                yield return (from, data);
        }
    }
}
