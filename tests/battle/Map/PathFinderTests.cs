using System.Numerics;
using Engine.Tests;
using Taloran.Battle.Tests.Entities;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Battle.Tests.Map;

/// <summary>Three terrains lie in a row, 10 apart. One more is on a detour, and no road reaches the last one.</summary>
public sealed class PathFinderTests : IDisposable
{
    private readonly TestWorld _world = new();
    private readonly PathFinder _finder;

    public PathFinderTests()
    {
        _finder = new PathFinder(
            _world.State,
            MapGraphTests.Build(
                "a-b 10, b-c 10, a-detour 30, detour-c 30",
                ("a", 0, 0), ("b", 0, 0.1f), ("c", 0, 0.2f), ("island", 0, 0.3f), ("detour", 0.4f, 0.1f)));
        _world.Terrain("a", z: 0);
        _world.Terrain("b", z: 10);
        _world.Terrain("c", z: 20);
        _world.Terrain("island", z: 30);
        _world.Terrain("detour", z: 10, x: 25);
    }

    public void Dispose() => _world.Dispose();

    [Theory]
    [InlineData(2f, null, null, "c", "a, b, c")]
    [InlineData(10.4f, null, null, "c", "b, c")]
    [InlineData(6f, 0f, 10f, "c", "b, c")]
    [InlineData(3f, 0f, 10f, "a", "a")]
    [InlineData(14f, 10f, 20f, "a", "b, a")]
    [InlineData(0f, null, null, "island", "")]
    public void Troops_take_the_shortest_path_from_their_current_position(float z, float? previous, float? next, string target, string path)
    {
        var troop = _world.Troop(Team.Home, z);
        troop.PreviousWaypoint = Point(previous);
        troop.NextWaypoint = Point(next);

        var found = _finder.Find(Team.Home, new Vector3(0, 0, z), target, [troop]);

        Assert.Equal(path, string.Join(", ", found.Select(waypoint => waypoint.Identifier)));
    }

    [Fact]
    public void Garrison_chooses_between_equal_paths_regardless_of_where_it_came_from()
    {
        var finder = new PathFinder(
            _world.State,
            MapGraphTests.Build(
                "west-south 10, south-east 10, west-north 10, north-east 10",
                ("west", -0.3f, 0), ("south", 0, -0.1f), ("north", 0, 0.1f), ("east", 0.3f, 0)));
        var west = _world.Terrain("west", z: 50);
        var north = _world.Terrain("north", z: 57, x: 7);
        _world.Terrain("south", z: 43, x: 7);
        _world.Terrain("east", z: 50, x: 14);
        var troop = _world.Troop(Team.Home, z: 50.4f);
        (troop.PreviousWaypoint, troop.NextWaypoint) = (north.Position, west.Position);

        Assert.Equal("west, south, east", string.Join(", ", finder.Find(Team.Home, troop.Position, "east", [troop]).Select(waypoint => waypoint.Identifier)));
    }

    [Theory]
    // Uses the ordered path even though there is a shorter one.
    [InlineData(0f, null, null, "a, detour, c", "a, detour, c")]
    [InlineData(6f, 0f, 10f, "a", "a")]
    // The order arrives late: the troops are on the next road, or have already covered part of the path.
    [InlineData(12f, 10f, 20f, "a, detour", "b, a, detour")]
    [InlineData(14f, 10f, 20f, "a, b, c", "c")]
    [InlineData(0f, null, null, "a, c", "a, b, c")]
    [InlineData(0f, null, null, "c", "a, b, c")]
    [InlineData(0f, null, null, "nowhere, a, nowhere, b", "a, b")]
    [InlineData(0f, null, null, "nowhere", "")]
    public void Troops_follow_the_ordered_path_but_only_along_existing_roads(float z, float? previous, float? next, string ordered, string path)
    {
        var troop = _world.Troop(Team.Home, z);
        troop.PreviousWaypoint = Point(previous);
        troop.NextWaypoint = Point(next);

        var route = _finder.Follow(Team.Home, new Vector3(0, 0, z), ordered.Split(", "), [troop]);

        Assert.Equal(path, string.Join(", ", route.Select(waypoint => waypoint.Identifier)));
    }

    [Fact]
    public void Position_within_1_unit_of_a_terrains_centre_belongs_to_that_terrain()
    {
        var near = _finder.Convert(new Vector3(0.9f, 0, 10));
        var free = _finder.Convert(new Vector3(1.1f, 0, 10));

        Assert.Equal(("b", 0.9f), (near.Identifier, near.Position.X));
        Assert.Equal(("none", 1.1f), (free.Identifier, free.Position.X));
        Assert.Equal(3, _finder.NodeDistance(Team.Home, new Vector3(0, 0, 0.5f), "c"));
        Assert.Equal(int.MaxValue, _finder.NodeDistance(Team.Home, new Vector3(0, 0, 5), "c"));
        Assert.Equal(int.MaxValue, _finder.NodeDistance(Team.Home, Vector3.Zero, "island"));
    }

    [Fact]
    public void Path_finder_notices_a_terrain_that_is_added_later()
    {
        var finder = new PathFinder(_world.State, MapGraphTests.Build("late-later 1", ("late", 0, 0), ("later", 0, 0.1f)));
        Assert.Null(finder.Get("late").Terrain);

        var terrain = _world.Terrain("late", z: 5);

        Assert.Same(terrain, finder.Get("late").Terrain);
        Assert.Equal(5, finder.Get("late").Position.Z);
    }

    [Fact]
    public void Path_finder_lookups_allocate_no_memory()
    {
        Measure();

        Assert.Equal(0, Allocations.Measure(Measure));

        void Measure()
        {
            _finder.NodeDistance(Team.Home, Vector3.Zero, "c");
            _finder.At(new Vector3(0, 0, 10), 1);
            _finder.Graph.GetClosestPathToEnemyCastle(Team.Home, _finder.Graph.Nodes[0]);
        }
    }

    private static Vector3? Point(float? z) => z is { } depth ? new Vector3(0, 0, depth) : null;
}
