using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Model;

/// <summary>The position of a terrain on the map, with the roads that start there.</summary>
public sealed class MapNode(string id, Vector2 normalizedPosition, Team initialTeam, ResourceType[] resources, Vector2[] slots)
{
    private readonly List<MapEdge> _edges = [];
    private readonly List<MapNode> _adjacentNodes = [];
    private readonly Dictionary<(Team Team, MapNode Destination), MapPath> _paths = [];

    public string Id => id;

    /// <summary>The team that holds the terrain at the start of the battle.</summary>
    public Team InitialTeam => initialTeam;

    /// <summary>The position relative to the centre of the battlefield, as a fraction of its size.</summary>
    public Vector2 NormalizedPosition => normalizedPosition;

    /// <summary>The resources that collectors can gather on the terrain.</summary>
    public ResourceType[] Resources => resources;

    /// <summary>The building slots, as normalised offsets from the node.</summary>
    public Vector2[] Slots => slots;

    public IReadOnlyList<MapEdge> Edges => _edges;

    /// <summary>The node at the other end of each edge, in the order of <see cref="Edges"/>.</summary>
    public IReadOnlyList<MapNode> AdjacentNodes => _adjacentNodes;

    /// <summary>Returns a team's shortest road to another node, or null if there is none.</summary>
    public MapPath? GetPath(Team team, MapNode destination) => _paths.GetValueOrDefault((team, destination));

    public override string ToString() => Id;

    internal void AddEdge(MapEdge edge)
    {
        _edges.Add(edge);
        _adjacentNodes.Add(edge.To);
    }

    internal void SetPath(Team team, MapNode destination, MapPath path) => _paths.Add((team, destination), path);
}

/// <summary>A road to a neighbouring node.</summary>
public sealed record MapEdge(float Weight, MapNode To)
{
    public override string ToString() => $"{To}={Weight}";
}

/// <summary>The road between two nodes, including both.</summary>
public sealed record MapPath(float Distance, MapNode[] Nodes)
{
    /// <summary>The number of nodes on the road.</summary>
    public int Length => Nodes.Length;

    public override string ToString() => $"{string.Join<MapNode>(", ", Nodes)} [w={Distance}]";
}
