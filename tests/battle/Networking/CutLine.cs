using System.Net;
using System.Net.Sockets;

namespace Taloran.Battle.Tests.Networking;

/// <summary>A UDP relay between players and a server that carries datagrams when it is told to, and loses all while it is cut.</summary>
internal sealed class CutLine(int serverPort) : IDisposable
{
    private readonly UdpClient _front = new(new IPEndPoint(IPAddress.Loopback, 0));
    private readonly Dictionary<IPEndPoint, UdpClient> _players = [];
    private bool _isCut;

    /// <summary>What the first player who came began with.</summary>
    public byte[]? FirstWords { get; private set; }

    public int Port => ((IPEndPoint)_front.Client.LocalEndPoint!).Port;

    public void Cut() => _isCut = true;

    /// <summary>Carries again.</summary>
    /// <param name="anew">Whether the server sees the players at other addresses then, as behind a router that has started anew.</param>
    public void Mend(bool anew)
    {
        _isCut = false;
        if (!anew)
            return;
        Close();
        _players.Clear();
    }

    public void Carry()
    {
        foreach (var (from, data) in Take(_front))
        {
            if (!_players.TryGetValue(from, out var line))
                _players[from] = line = new UdpClient("127.0.0.1", serverPort);
            FirstWords ??= data;
            line.Send(data);
        }
        foreach (var (player, line) in _players)
        {
            foreach (var (_, data) in Take(line))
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
        foreach (var line in _players.Values)
            line.Dispose();
    }

    private IEnumerable<(IPEndPoint From, byte[] Data)> Take(UdpClient socket)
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
