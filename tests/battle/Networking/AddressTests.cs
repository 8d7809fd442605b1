using System.Net;
using Engine.Tests;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Battle.Tests.Networking;

public sealed class AddressTests
{
    [Fact]
    public void A_machine_with_two_addresses_answers_from_the_one_that_a_player_has_called()
    {
        // All of 127.0.0.0/8 belongs to the machine itself, but a Mac only takes the first.
        string[] addresses = OperatingSystem.IsMacOS() ? ["127.0.0.1"] : ["127.0.0.2", "127.0.0.1", "127.0.0.3"];
        var server = new UdpTransport([.. addresses.Select(IPAddress.Parse)]) { Listener = new Deaf() };
        Assert.True(server.Listen(0, addresses.Length));
        var ends = addresses.Select(static _ => new Deaf()).ToArray();
        var players = ends.Select(static end => new UdpTransport { Listener = end }).ToArray();
        foreach (var (player, address) in players.Zip(addresses))
            player.Connect(address, server.Port);

        UdpTransport[] all = [server, .. players];

        Patience.Until(() => ends.All(static end => end.Connected), () =>
        {
            foreach (var transport in all)
            {
                // No time passes, so that nobody gives up.
                transport.Update(0);
                transport.Flush();
            }
        });

        Assert.Equal(addresses.Length, Enumerable.Range(0, 10).Count(connection => server.Address(connection) != IPAddress.None));
        foreach (var transport in all)
            transport.Stop();
    }
}
