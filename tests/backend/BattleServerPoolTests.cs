using Engine.Tests;
using Microsoft.Extensions.Time.Testing;
using Taloran.Backend.Battles;

namespace Taloran.Backend.Tests;

public sealed class BattleServerPoolTests
{
    private static readonly BattleServerPool.Server Server = new("tower", "tower.local:7788");

    private readonly BattleServerPool _pool = new();

    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 1)]
    public async Task Ready_report_is_outdated_once_the_server_accepts_a_battle(bool accepted, int remaining)
    {
        _pool.AddReady(Server);
        await _pool.Reserve("home", "visitor");

        _pool.AddReady(Server);
        Assert.Equal(1, _pool.CountBattles("home"));
        _pool.CompleteReservation(Server.Id, accepted ? "battle" : null);

        Assert.Equal((accepted ? 1 : 0, remaining), (_pool.CountBattles("home"), _pool.RemoveAll().Length));
    }

    [Fact]
    public async Task Battle_no_longer_counts_as_unfinished_when_its_server_is_lost()
    {
        _pool.AddReady(Server);
        await _pool.Reserve("home", "visitor");
        _pool.CompleteReservation(Server.Id, "battle");

        _pool.Release(Server.Id);

        Assert.Equal((0, 0), (_pool.CountBattles("home"), _pool.CountBattles("visitor")));
    }

    [Fact]
    public async Task Repeated_battle_result_does_not_end_the_players_next_battle()
    {
        foreach (var battle in (string[])["first", "second"])
        {
            _pool.AddReady(new BattleServerPool.Server(battle, ""));
            await _pool.Reserve("home", "visitor");
            _pool.CompleteReservation(battle, battle);
            _pool.Release("first", ["home", "visitor"]);

            Assert.Equal(battle == "second" ? 1 : 0, _pool.CountBattles("home"));
        }
    }

    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 10)]
    public void Battle_request_waits_longer_if_a_battle_server_is_starting(bool starts, int seconds)
    {
        var clock = new FakeTimeProvider();
        var (pool, tries) = (new BattleServerPool(clock), 0);
        pool.StartServer = () =>
        {
            tries++;
            return starts;
        };

        var reserving = pool.Reserve("home", "visitor");
        Poll.Until(() => reserving.IsCompleted, () => clock.Advance(TimeSpan.FromSeconds(0.1)));

        Assert.Equal(seconds * 10, tries);
    }
}
