using Engine;
using Logging;
using Taloran.Sample.Game;
using Taloran.Shared.Game.Actions;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Networking.Net;
using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Sample.Tests;

public sealed class NetworkTests
{
    private readonly MemoryNetwork _network = new(latency: 0.02f);

    [Fact]
    public void Host_and_guest_can_fight_two_battles_in_a_row()
    {
        using var host = Open("Host");
        using var guest = Open("Client");
        // Players can press the button in any order.
        Play(guest);
        Play(host);
        Run(3, host, guest);

        Surrender(guest, host);
        Assert.NotNull(host.Find("VICTORY!"));
        Assert.NotNull(guest.Find("DEFEAT"));

        host.Tap("CONTINUE");
        Play(host);
        guest.Tap("CONTINUE");
        Play(guest);
        Run(3, host, guest);

        Surrender(host, guest);
        Assert.NotNull(guest.Find("VICTORY!"));
        Assert.NotNull(host.Find("DEFEAT"));
        Assert.Empty(host.Errors.Concat(guest.Errors));
    }

    [Fact]
    public void Client_waits_for_the_host_to_start_the_next_battle()
    {
        using var host = Open("Host");
        using var guest = Open("Client");
        Play(host);
        Play(guest);
        Run(3, host, guest);
        Surrender(guest, host);

        guest.Tap("CONTINUE");
        Play(guest);
        Run(3, host, guest);
        Assert.NotNull(guest.Find("Looking for a battle at localhost..."));
        host.Tap("CONTINUE");
        Play(host);
        Run(4, host, guest);

        Surrender(host, guest);
        Assert.NotNull(guest.Find("VICTORY!"));
        Assert.Empty(host.Errors.Concat(guest.Errors));
    }

    [Fact]
    public void Server_waits_for_another_player_if_one_leaves_before_the_battle()
    {
        using var server = Open("Server");
        using var first = Open("Client");
        using var second = Open("Client");
        Play(server);
        Play(first);
        Run(0.5, server, first, second);
        first.Tap("Back");
        Run(0.5, server, first, second);
        Play(second);
        Run(1, server, first, second);
        Assert.NotNull(second.Find("Waiting for another player..."));

        Play(first);
        Run(3, server, first, second);

        Surrender(first, server, second);
        Assert.NotNull(first.Find("DEFEAT"));
        Assert.NotNull(second.Find("VICTORY!"));
        Run(8, server, first, second);
        Assert.NotNull(server.Find("Start now"));
        Assert.Empty(server.Errors.Concat(first.Errors).Concat(second.Errors));
    }

    [Fact]
    public void Invalid_registrations_do_not_keep_players_out_of_the_battle()
    {
        (int Team, string Deck)[] invalid =
        [
            (77, "{}"),
            (0, "{}"),
            (1, "no deck at all"),
            (1, """{"Cards":[{"Key":"swordsman","Level":1,"Amount":2000000000}]}"""),
            (1, """{"Cards":[{"Key":"swordsman","Level":1,"Amount":-1}]}"""),
            (1, """{"Cards":[{"Key":"swordsman","Level":1},{"Key":"swordsman","Level":1}]}"""),
            (1, """{"Cards":[{"Key":"miningcamp","Level":1}]}"""),
            (1, """{"Level":2000000000}"""),
        ];
        using var server = Open("Server");
        using var home = Open("Client");
        using var visitor = Open("Client");
        Play(server);
        using var attacker = new EngineHost(new HostSettings { Log = new Log(null) });
        using (attacker.Enter())
        {
            var client = new NetClient(_network.CreateTransport(), "localhost", 7788, GameData.Of(TestSandbox.Library).NetworkClockPrefab, static () => null);
            var errors = 0;
            client.OnError += () => errors++;
            client.Connect();
            while (!client.Connected)
                Step();
            foreach (var (team, deck) in invalid)
            {
                client.Send(ExtendedMessages.RegisterRequest, new RegisterRequestMessage { SelectedTeam = (Team)team, SelectedDeck = deck });
                Step();
            }
            Step();
            Step();
            Assert.Equal(invalid.Length, errors);

            void Step()
            {
                attacker.Advance(0.1);
                server.Run(0.1);
            }
        }

        Play(home);
        Play(visitor);
        Run(3, server, home, visitor);
        Surrender(home, server, visitor);

        Assert.NotNull(visitor.Find("VICTORY!"));
        Assert.Empty(server.Errors.Concat(home.Errors).Concat(visitor.Errors));
    }

    [Theory]
    [InlineData(77, "twin_fords", "{}")]
    [InlineData(1, "nowhere", "{}")]
    [InlineData(1, "twin_fords", """{"Cards":[{"Key":"miningcamp"}]}""")]
    public void Player_is_asked_to_update_if_client_and_host_have_different_content(int team, string map, string deck)
    {
        using var guest = Open("Client");
        using var host = new EngineHost(new HostSettings { Log = new Log(null) });
        using (host.Enter())
        {
            var server = new NetServer(_network.CreateTransport(), 7788, GameData.Of(TestSandbox.Library).NetworkClockPrefab);
            server.RegisterCustomHandler<RegisterRequestMessage>(ExtendedMessages.RegisterRequest, (connection, _) => connection.Send(
                ExtendedMessages.RegisterResponse, new RegisterResponseMessage
                {
                    HomeDeck = deck,
                    VisitorDeck = "{}",
                    Map = map,
                    SimulationTeam = (Team)team,
                }));
            server.Start();
            Play(guest);
            for (var tick = 0; tick < 30; tick++)
            {
                host.Advance(0.1);
                guest.Run(0.1);
            }
        }

        Assert.NotNull(guest.Find("The two games differ. Update both, then try again."));
        guest.Tap("Back");
        guest.RunUntil(() => guest.Find("PLAY") != null, within: 1);
        Assert.Empty(guest.Errors);
    }

    [Fact]
    public void Client_shows_an_error_when_the_host_disappears()
    {
        var host = Open("Host");
        using var guest = Open("Client");
        Play(guest);
        Play(host);
        Run(3, host, guest);

        host.Dispose();

        guest.RunUntil(() => guest.Find("Connection Error") != null, within: 35);
        guest.Run(0.5);
        guest.Tap("Ok");
        guest.RunUntil(() => guest.Find("PLAY") != null, within: 1);
        Assert.Empty(guest.Errors);
    }

    private static void Play(TestSandbox game)
    {
        game.RunUntil(() => game.Find("PLAY") != null, within: 1);
        game.Tap("PLAY");
    }

    private static void Surrender(TestSandbox loser, params TestSandbox[] others)
    {
        loser.Tap("GiveUp");
        loser.Run(0.5);
        loser.Tap("Yes");
        Run(5, [loser, .. others]);
    }

    private static void Run(double seconds, params TestSandbox[] games)
    {
        for (var left = seconds; left > 0; left -= 0.1)
        {
            foreach (var game in games)
                game.Run(0.1);
        }
    }

    private TestSandbox Open(string mode)
    {
        var game = new TestSandbox(createTransport: _network.CreateTransport);
        game.Run(0.1);
        game.Tap(mode);
        return game;
    }
}
