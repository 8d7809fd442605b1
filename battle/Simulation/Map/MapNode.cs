using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Model;

/// <summary>A terrain's place on the map, with the roads that leave it.</summary>
public sealed class MapNode(string id, Vector2 normalizedPosition, Team initialTeam, ResourceType[] resources, Vector2[] slots)
{
    private readonly List<MapEdge> _edges = [];
    private readonly List<MapNode> _adjacentNodes = [];
    private readonly Dictionary<(Team Team, MapNode Destination), MapPath> _paths = [];

    public string Id => id;

    /// <summary>The side that holds the terrain when the battle starts.</summary>
    public Team InitialTeam => initialTeam;

    /// <summary>The position as shares of the battlefield, measured from its middle.</summary>
    public Vector2 NormalizedPosition => normalizedPosition;

    /// <summary>What collectors can gather here.</summary>
    public ResourceType[] Resources => resources;

    /// <summary>The places for buildings, as normalized offsets from the node.</summary>
    public Vector2[] Slots => slots;

    public IReadOnlyList<MapEdge> Edges => _edges;

    /// <summary>The far ends of <see cref="Edges"/>, in the same order.</summary>
    public IReadOnlyList<MapNode> AdjacentNodes => _adjacentNodes;

    /// <summary>The shortest road that a side takes to another node, or null when none leads there.</summary>
    public MapPath? GetPath(Team team, MapNode destination) => _paths.GetValueOrDefault((team, destination));

    public override string ToString() => Id;

    internal void AddEdge(MapEdge edge)
    {
        _edges.Add(edge);
        _adjacentNodes.Add(edge.To);
    }

    internal void SetPath(Team team, MapNode destination, MapPath path) => _paths.Add((team, destination), path);
}

/// <summary>A road to another node.</summary>
public sealed record MapEdge(float Weight, MapNode To)
{
    public override string ToString() => $"{To}={Weight}";
}

/// <summary>The road between two nodes, both included.</summary>
public sealed record MapPath(float Distance, MapNode[] Nodes)
{
    /// <summary>The number of nodes on the road.</summary>
    public int Length => Nodes.Length;

    public override string ToString() => $"{string.Join<MapNode>(", ", Nodes)} [w={Distance}]";
}
