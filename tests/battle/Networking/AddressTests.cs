using System.Net;
using System.Net.Sockets;
using Engine.Tests;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Battle.Tests.Networking;

public sealed class AddressTests
{
    // All addresses in 127.0.0.0/8 belong to the computer itself, but macOS only accepts 127.0.0.1 by default.
    private static readonly IPAddress[] Addresses =
        [.. (OperatingSystem.IsMacOS() ? ["127.0.0.1"] : (string[])["127.0.0.2", "127.0.0.1", "127.0.0.3"]).Select(IPAddress.Parse)];

    [Fact]
    public void Server_responds_from_the_address_that_the_client_connected_to()
    {
        // Debian uses 127.0.1.1 for the computer's own host name.
        string[] serverAddresses = [.. Addresses.Select(static address => $"{address}"), "127.0.1.1"];
        var server = new UdpTransport(Addresses) { Listener = new TestTransportListener() };
        Assert.True(server.Listen(0, serverAddresses.Length));
        var listeners = serverAddresses.Select(static _ => new TestTransportListener()).ToArray();
        var clients = listeners.Select(static listener => new UdpTransport { Listener = listener }).ToArray();
        foreach (var (client, address) in clients.Zip(serverAddresses))
            client.Connect(address, server.Port);

        UdpTransport[] all = [server, .. clients];

        Poll.Until(() => listeners.All(static listener => listener.Connected), () =>
        {
            foreach (var transport in all)
            {
                // No time passes, so there are no timeouts.
                transport.Update(0);
                transport.Flush();
            }
        });

        Assert.Equal(serverAddresses.Length, Enumerable.Range(0, 10).Count(connectionId => server.Address(connectionId) != IPAddress.None));
        foreach (var transport in all)
            transport.Stop();
    }

    [Fact]
    public void Server_cannot_listen_if_the_port_is_taken_on_any_of_its_addresses()
    {
        using var other = new Socket(AddressFamily.InterNetwork, SocketType.Dgram, ProtocolType.Udp);
        other.Bind(new IPEndPoint(Addresses[^1], 0));
        var server = new UdpTransport(Addresses);

        Assert.False(server.Listen(((IPEndPoint)other.LocalEndPoint!).Port, Addresses.Length));
    }
}
