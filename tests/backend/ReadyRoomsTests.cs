using Engine.Tests;
using Microsoft.Extensions.Time.Testing;
using Taloran.Backend.Battles;

namespace Taloran.Backend.Tests;

public sealed class ReadyRoomsTests
{
    private static readonly ReadyRooms.Room Room = new("tower", "tower.local:7788");

    private readonly ReadyRooms _rooms = new();

    [Theory]
    [InlineData(true, 0)]
    [InlineData(false, 1)]
    public async Task What_a_server_reports_while_it_is_asked_counts_only_if_it_takes_no_battle(bool accepted, int left)
    {
        _rooms.Add(Room);
        await _rooms.Take("home", "visitor");

        _rooms.Add(Room);
        Assert.Equal(1, _rooms.CountBattles("home"));
        _rooms.Settle(Room.Id, accepted ? "battle" : null);

        Assert.Equal((accepted ? 1 : 0, left), (_rooms.CountBattles("home"), _rooms.TakeAll().Length));
    }

    [Fact]
    public async Task Players_are_free_when_their_server_is_lost()
    {
        _rooms.Add(Room);
        await _rooms.Take("home", "visitor");
        _rooms.Settle(Room.Id, "battle");

        _rooms.Release(Room.Id);

        Assert.Equal((0, 0), (_rooms.CountBattles("home"), _rooms.CountBattles("visitor")));
    }

    [Fact]
    public async Task A_result_that_comes_again_frees_nobody_from_the_next_battle()
    {
        foreach (var battle in (string[])["first", "second"])
        {
            _rooms.Add(new ReadyRooms.Room(battle, ""));
            await _rooms.Take("home", "visitor");
            _rooms.Settle(battle, battle);
            _rooms.Release("first", ["home", "visitor"]);

            Assert.Equal(battle == "second" ? 1 : 0, _rooms.CountBattles("home"));
        }
    }

    [Theory]
    [InlineData(false, 2)]
    [InlineData(true, 10)]
    public void A_battle_waits_longer_while_a_server_starts(bool starts, int seconds)
    {
        var clock = new FakeTimeProvider();
        var (rooms, tries) = (new ReadyRooms(clock), 0);
        rooms.Start = () =>
        {
            tries++;
            return starts;
        };

        var taking = rooms.Take("home", "visitor");
        Patience.Until(() => taking.IsCompleted, () => clock.Advance(TimeSpan.FromSeconds(0.1)));

        Assert.Equal(seconds * 10, tries);
    }
}
