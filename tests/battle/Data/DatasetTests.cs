/*
 * Checks how datasets select maps by arena and look up entries by key. The arena test reads one
 * shared list of maps and compares the maps of a single arena with those reached so far. The key
 * test covers single, batched and duplicate keys across three kinds of dataset.
 */
using Taloran.Shared.Game.Data;

namespace Taloran.Battle.Tests.Data;

public sealed class DatasetTests
{
    /// <summary>
    /// The map "retired" starts in arena 3 but ends at 2, so no row expects it, and arena 4 has no
    /// map that starts there.
    /// </summary>
    private static readonly MapDataset Maps = new(
    [
        Map("lesson", 0), Map("one", 1), Map("two", 2), Map("three", 3), Map("retired", 3, maxArena: 2), Map("five", 5),
    ]);

    /// <summary>
    /// For arena 4, ByArena falls back to arenas 1 to 3. The lesson of arena 0 is left out there
    /// and from what UntilArena returns.
    /// </summary>
    [Theory]
    [InlineData(2, "two", "one two")]
    [InlineData(4, "one two three", "one two three")]
    [InlineData(0, "lesson", "")]
    public void Arena_without_maps_of_its_own_uses_the_maps_of_all_earlier_arenas(int arena, string own, string reached)
    {
        Assert.Equal(own, string.Join(' ', Maps.ByArena(arena).Select(map => map.Key)));
        Assert.Equal(reached, string.Join(' ', Maps.UntilArena(arena).Select(map => map.Key)));
    }

    [Fact]
    public void Dataset_finds_entries_by_key_and_rejects_duplicate_keys()
    {
        Assert.Equal("two", Maps.Find("two")?.Key);
        Assert.Null(Maps.Find("Two"));
        // A batch lookup keeps the requested order and puts null where a key is missing.
        Assert.Equal(["two", null, "one"], Maps.Find(["two", "four", "one"]).Select(static map => map?.Key));
        var matches = new MatchDataset
        {
            Name = "matches",
            PracticeMatch = new MatchData { Name = "practice" },
            SingleMatch = new MatchData { Name = "single" },
            MultiplayerMatch = new MatchData { Name = "multiplayer" },
        };
        Assert.Same(matches.SingleMatch, matches.Find("single"));
        var twins = new EntityDataset([new TroopData { Name = "Twin" }, new TowerData { Name = "Twin" }]);
        // The duplicate surfaces on a lookup, even of another key, and not in the constructor.
        // Troops and towers share one set of keys.
        Assert.Equal(
            "Entity Twin with key Twin already mapped! Please make surethere are no repeated keys.",
            Assert.Throws<ArgumentException>(() => twins.Find("Other")).Message);
    }

    private static MapData Map(string name, int arena, int maxArena = int.MaxValue) => new() { Name = name, Arena = arena, MaxArena = maxArena };
}
