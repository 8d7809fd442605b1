using System.Numerics;
using Taloran.Battle.Tests.Data;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Battle.Tests.Map;

public class MapGraphTests
{
    [Fact]
    public void Team_prefers_the_road_on_its_own_side_if_two_are_equally_long()
    {
        var graph = Build("left-near 1, near-right 1, left-far 1, far-right 1", ("left", -0.3f, 0), ("far", 0, 0.1f), ("near", 0, -0.1f), ("right", 0.3f, 0));

        Assert.Equal("left, near, right [w=2]", Road(graph, Team.Home, "left", "right"));
        Assert.Equal("right, far, left [w=2]", Road(graph, Team.Visitor, "right", "left"));
    }

    [Fact]
    public void Path_has_the_lowest_total_weight_or_is_null_if_nodes_are_not_connected()
    {
        var graph = Build("a-b 1, b-c 1.5, a-c 3", ("a", 0, -0.2f), ("b", 0.2f, 0), ("c", 0, 0.2f), ("island", 0, 0.4f));

        Assert.Equal("a, b, c [w=2.5]", Road(graph, Team.Home, "a", "c"));
        Assert.Equal("a [w=0]", Road(graph, Team.Visitor, "a", "a"));
        Assert.Null(Road(graph, Team.Home, "a", "island"));
        Assert.Throws<KeyNotFoundException>(() => graph.Get("d"));
    }

    [Fact]
    public void Weight_of_a_road_defaults_to_its_length() =>
        Assert.Equal("a, b [w=5]", Road(Build("a-b", ("a", 0, 0), ("b", 0.3f, 4 / 34.5f)), Team.Home, "a", "b"));

    [Fact]
    public void Path_to_the_enemy_castle_ends_at_the_farthest_wall()
    {
        var graph = Build(
            "home-mid 1, mid-left 1, mid-right 1, right-back 1",
            ("home", 0, -0.4f), ("mid", 0, 0), ("left", -0.2f, 0.3f), ("right", 0.2f, 0.3f), ("back", 0, 0.4f));

        Assert.Equal("home, mid, right, back [w=3]", graph.GetClosestPathToEnemyCastle(Team.Home, graph.Get("home"))?.ToString());
        Assert.Null(graph.GetClosestPathToEnemyCastle(Team.Visitor, graph.Get("back")));
    }

    [Fact]
    public void Paths_on_shipped_maps_avoid_the_enemy_castle_if_the_detour_is_short() => Assert.All(ShippedContentTests.Game.MapDataset, static map =>
    {
        foreach (var team in (Team[])[Team.Home, Team.Visitor])
        {
            var walls = map.Graph.GetCastleNodes(Teams.Opposite(team)).Select(static node => node.Id).ToHashSet();
            var around = new MapGraph(new MapLayoutData
            {
                Name = "Around",
                Nodes = [.. map.Layout.Nodes.Where(node => !walls.Contains(node.Id))],
                Edges = [.. map.Layout.Edges.Where(edge => !walls.Contains(edge.FromId) && !walls.Contains(edge.ToId))],
            });
            foreach (var (from, to) in around.SelectMany(_ => around, static (from, to) => (from, to)))
            {
                var road = map.Graph.Get(from.Id).GetPath(team, map.Graph.Get(to.Id))!;
                if (road.Nodes.Any(node => walls.Contains(node.Id)))
                    Assert.True(from.GetPath(team, to) is not { } other || other.Distance > road.Distance * 1.1f, $"{team}: {road}");
            }
        }
    });

    /// <summary>Builds a graph. Nodes beyond the middle belong to the Visitor team, which has walls on "left" and "back".</summary>
    internal static MapGraph Build(string edges, params (string Id, float X, float Y)[] nodes) => new(new MapLayoutData
    {
        Name = "Layout",
        Nodes = [.. nodes.Select(node => new MapLayoutData.MapNodeData
        {
            Id = node.Id,
            NormalizedPosition = new Vector2(node.X, node.Y),
            InitialTeam = node.Y > 0 ? Team.Visitor : Team.None,
        })],
        Edges = [.. edges.Split(", ").Select(edge => edge.Split('-', ' ')).Select(edge => new MapLayoutData.MapEdgeData
        {
            FromId = edge[0],
            ToId = edge[1],
            Weight = edge.Length > 2 ? float.Parse(edge[2]) : null,
        })],
        Castles = [new MapLayoutData.MapCastleData { Team = Team.Visitor, WallNodes = ["left", "back"] }],
    });

    private static string? Road(MapGraph graph, Team team, string from, string to) => graph.Get(from).GetPath(team, graph.Get(to))?.ToString();
}
