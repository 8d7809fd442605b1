using Taloran.Client.App;
using Taloran.Client.Metagame.Client;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>
/// A device learns of a victory from its own screen, from the servers' messages and from the account that it loads, in any order.
/// </summary>
public sealed class BattleResultProcessorTests : IDisposable
{
    private const string Begins = "it begins";
    private const string Won = "it is won";
    private const string Recorded = "the servers record it";
    private const string Lost = "the connection drops";
    private const string SigningIn = "the player signs in";
    private const string Read = "the servers read the account";
    private const string Loaded = "the device has loaded it";

    private readonly Window _window = new();

    public void Dispose() => _window.Dispose();

    [Fact]
    public void Victory_counts_exactly_once_no_matter_when_the_account_is_reloaded()
    {
        _window.Host.StartUp.Run(() => ClientSetup.Prepare(_window.Host, TestGame.Library));
        var account = TestAccount.CreateRich();
        _window.Run(0.1);
        var (player, connection, state) = (account.Caches.PlayerCache, new AccountConnection(account.Client), TestAccount.NewState);
        var battleResults = new BattleResultProcessor(account.Client, account.Caches, account.Configs.ChestConfig, connection);
        var (battle, games, read) = ("", 0, 0);
        string[] connectionSteps = [SigningIn, Read, Loaded, Lost, SigningIn, Read, Loaded];
        var wrong = new SortedSet<string>();

        foreach (var steps in Interleave([Begins, Won, Recorded], connectionSteps).Concat(Interleave([Begins, Recorded, Won], connectionSteps)))
        {
            Do(Read);
            Do(Loaded);
            battle = $"{Guid.NewGuid()}";
            for (var i = 0; i < steps.Length; i++)
            {
                Do(steps[i]);
                var past = steps[..(i + 1)];
                if (connection.IsLoaded && past.Contains(Won) && past.Contains(Recorded) && player.Victories != games)
                    wrong.Add($"{player.Victories - games:+0;-0} after {string.Join(", ", past)}");
            }
        }

        Assert.True(wrong.Count == 0, string.Join('\n', wrong));

        void Do(string step)
        {
            switch (step)
            {
                case Begins:
                    battleResults.BeginBattle();
                    break;
                case Won:
                    battleResults.EndBattle(battle, GameplayResult.Victory, null, isReportedByServer: true);
                    break;
                case Recorded:
                    games++;
                    if (account.Client.IsConnected)
                        account.Servers.Push(Pushes.MatchBooked.Name, new MatchBookedPush { MatchId = battle, Result = Result.Won, GamesPlayed = games });
                    break;
                case Lost:
                    account.Servers.DropConnection();
                    _window.Host.Advance(0);
                    break;
                case SigningIn when account.Client.IsConnected:
                    connection.Reload();
                    break;
                case SigningIn:
                    connection.Reconnect();
                    _window.Host.Advance(0);
                    break;
                case Read:
                    read = games;
                    break;
                case Loaded:
                    player.UpdateCache(state.Player, new PlayerStats { Victories = read, GamesPlayed = read });
                    connection.CompleteLoad();
                    break;
            }
        }
    }

    /// <summary>Returns all ways to interleave two sequences.</summary>
    private static IEnumerable<string[]> Interleave(string[] one, string[] other) =>
        one.Length == 0 || other.Length == 0
            ? [[.. one, .. other]]
            : Interleave(one[1..], other).Select(rest => (string[])[one[0], .. rest])
                .Concat(Interleave(one, other[1..]).Select(rest => (string[])[other[0], .. rest]));

    private sealed class Window : TestWindow;
}
