using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Taloran.Benchmarks.Battles;

/// <summary>A UDP proxy between players and a local server, which simulates packet loss and latency in both directions.</summary>
internal sealed class LossyProxy : IDisposable
{
    private readonly UdpClient _socket = new(new IPEndPoint(IPAddress.Loopback, 0));
    private readonly ConcurrentDictionary<IPEndPoint, UdpClient> _serverSockets = [];
    private readonly CancellationTokenSource _cancellation = new();
    private readonly Random _random = new(1);
    private readonly int _serverPort;

    /// <param name="loss">The fraction of datagrams that are lost.</param>
    public LossyProxy(int serverPort, double loss)
    {
        (_serverPort, Loss) = (serverPort, loss);
        _ = Forward(_socket, (from, data) => GetServerSocket(from).SendAsync(data, data.Length));
    }

    public double Loss { get; set; }

    public int Port => ((IPEndPoint)_socket.Client.LocalEndPoint!).Port;

    public void Dispose()
    {
        _cancellation.Cancel();
        _socket.Dispose();
        foreach (var socket in _serverSockets.Values)
            socket.Dispose();
    }

    private UdpClient GetServerSocket(IPEndPoint player) => _serverSockets.GetOrAdd(player, known =>
    {
        var server = new UdpClient("127.0.0.1", _serverPort);
        _ = Forward(server, (_, data) => _socket.SendAsync(data, data.Length, known));
        return server;
    });

    private async Task Forward(UdpClient source, Func<IPEndPoint, byte[], Task> send)
    {
        try
        {
            while (true)
            {
                var datagram = await source.ReceiveAsync(_cancellation.Token);
                if (NextDelay() is { } delay)
                {
                    _ = Task.Delay(delay, _cancellation.Token)
                        .ContinueWith(_ => send(datagram.RemoteEndPoint, datagram.Buffer), TaskContinuationOptions.OnlyOnRanToCompletion);
                }
            }
        }
        catch (Exception error) when (error is OperationCanceledException or ObjectDisposedException or SocketException)
        {
            // The proxy or the connection has been closed.
        }
    }

    /// <summary>Returns the delay of the next datagram in milliseconds, or null if it is lost.</summary>
    private int? NextDelay()
    {
        lock (_random)
            return _random.NextDouble() < Loss ? null : _random.Next(20, 35);
    }
}
