using System.Net;
using System.Net.Sockets;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Benchmarks.Battles;

internal static class ConnectionRequest
{
    /// <summary>Returns the datagram with which a client requests a connection to a battle.</summary>
    public static byte[] Record(string token = "")
    {
        using var server = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        var client = new UdpTransport();
        client.Connect("localhost", ((IPEndPoint)server.Client.LocalEndPoint!).Port, token);
        client.Update(0);
        client.Flush();
        var from = new IPEndPoint(IPAddress.Any, 0);
        var request = server.Receive(ref from);
        client.Stop();
        return request;
    }
}
