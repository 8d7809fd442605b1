using Taloran.Shared.Game.Networking.Transport;

namespace Taloran.Sample.Tests;

public sealed class NetworkTests
{
    private readonly MemoryNetwork _network = new(latency: 0.02f);

    [Fact]
    public void Two_players_find_together_fight_and_play_another_round()
    {
        using var host = Open("Host");
        using var guest = Open("Client");
        // Nobody has to wait for the other before the big button is pressed.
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
    public void A_server_waits_for_two_who_stay_and_gives_each_a_side()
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
    public void A_guest_whose_host_has_gone_hears_it_within_seconds()
    {
        var host = Open("Host");
        using var guest = Open("Client");
        Play(guest);
        Play(host);
        Run(3, host, guest);

        host.Dispose();

        guest.RunUntil(() => guest.Find("Connection Error") != null, within: 6);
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
        Run(4, [loser, .. others]);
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
