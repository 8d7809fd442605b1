namespace Taloran.Shared.Game.Util;

/// <summary>The id of a single map node, or the ids of all nodes ahead on a path. Searching them allocates no memory.</summary>
public readonly struct NodeIds
{
    private readonly string? _single;
    private readonly Path? _path;

    public NodeIds(string? single) => _single = single;

    /// <param name="path">The path with the nodes, or null for no nodes.</param>
    public NodeIds(Path? path) => _path = path;

    public bool Contains(string? nodeId)
    {
        if (nodeId == null)
            return false;
        if (_path == null)
            return _single == nodeId;
        foreach (var waypoint in _path.Ahead)
        {
            if (waypoint.NodeId == nodeId)
                return true;
        }
        return false;
    }

    /// <summary>Returns whether the two have a node in common.</summary>
    public bool Overlaps(NodeIds other)
    {
        if (_path == null)
            return other.Contains(_single);
        foreach (var waypoint in _path.Ahead)
        {
            if (other.Contains(waypoint.NodeId))
                return true;
        }
        return false;
    }
}
