/*
 * Steers agents around circular obstacles on a grid of square cells in the XZ plane. FindNextPoint
 * returns the destination itself while the straight line to it is clear. Otherwise it takes the
 * distances for the destination's cell, computed on first request, and follows them downhill to a
 * cell that is still in a clear line. The grid and the obstacle circles are fixed at construction,
 * so the cached distances stay consistent with them.
 */
using System.Numerics;

namespace Engine.Navigation;

/// <summary>
/// A flow field around obstacles. Dijkstra's algorithm calculates once how far all cells are from a destination. Agents then walk
/// towards cells with a shorter distance.
/// </summary>
internal sealed class FlowField
{
    private const float CellSize = 0.25f;
    private const float Margin = 0.25f;
    private const int LookAhead = 12;

    private static readonly (int X, int Z, float Cost)[] Neighbours =
    [
        (1, 0, 1), (-1, 0, 1), (0, 1, 1), (0, -1, 1),
        (1, 1, 1.4142f), (-1, 1, 1.4142f), (1, -1, 1.4142f), (-1, -1, 1.4142f),
    ];

    /// <summary>
    /// Keyed by the index of the goal cell, so destinations in the same cell share one array.
    /// </summary>
    private readonly Dictionary<int, float[]> _distances = [];
    private readonly (Vector2 Centre, float Radius)[] _obstacles;
    private readonly Vector2 _min;
    private readonly int _width;
    private readonly int _depth;
    private readonly bool[] _blocked;

    public FlowField(Vector2 min, Vector2 max, List<Obstacle> obstacles)
    {
        // One infinite or NaN coordinate makes the sum non-finite, so a single test covers all
        // four.
        if (!float.IsFinite(min.X + min.Y + max.X + max.Y))
            throw new InvalidOperationException("A field with obstacles needs a size.");
        _obstacles = [.. obstacles.Select(o => (new Vector2(o.Object.Position.X, o.Object.Position.Z), o.Radius + Margin))];
        _min = min;
        // Rounds up so that a partial cell still covers the edge: a width of 10.1 gives 40.4, so
        // 41 columns.
        _width = (int)MathF.Ceiling((max.X - min.X) / CellSize);
        _depth = (int)MathF.Ceiling((max.Y - min.Y) / CellSize);
        _blocked = new bool[_width * _depth];
        for (var cell = 0; cell < _blocked.Length; cell++)
            _blocked[cell] = _obstacles.Any(o => Vector2.Distance(o.Centre, Centre(cell)) < o.Radius);
    }

    public Vector3 FindNextPoint(Vector3 position, Vector3 destination)
    {
        var (from, to) = (new Vector2(position.X, position.Z), new Vector2(destination.X, destination.Z));
        if (HasClearPath(from, to))
            return destination;
        var goal = Cell(to);
        if (!_distances.TryGetValue(goal, out var distances))
            _distances.Add(goal, distances = ComputeDistances(goal));
        var cell = Cell(from);
        var next = FindNearerNeighbour(cell, distances);
        // Smooths the path: skips cells as long as the straight line to the next one is clear.
        for (var i = 0; i < LookAhead; i++)
        {
            var further = FindNearerNeighbour(next, distances);
            if (further == next || !HasClearPath(from, Centre(further)))
                break;
            next = further;
        }
        // Only the goal cell, at distance 0, has no nearer neighbour. From there the agent heads
        // straight for the destination.
        if (next == cell)
            return destination;
        var point = Centre(next);
        return new Vector3(point.X, destination.Y, point.Y);
    }

    private bool HasClearPath(Vector2 from, Vector2 to)
    {
        var path = to - from;
        var length = path.LengthSquared();
        foreach (var (centre, radius) in _obstacles)
        {
            // An obstacle does not block agents whose position or destination is inside it or its margin.
            if (Vector2.DistanceSquared(centre, from) < radius * radius || Vector2.DistanceSquared(centre, to) < radius * radius)
                continue;
            // Fraction of the path at which it comes closest to the centre. With path (4, 0) and
            // the centre at (1, 1) from its start, 4 / 16 gives 0.25, the point (1, 0). A path
            // without length uses 0 to avoid dividing by zero.
            var along = length > 0 ? Math.Clamp(Vector2.Dot(centre - from, path) / length, 0, 1) : 0;
            if (Vector2.DistanceSquared(from + path * along, centre) < radius * radius)
                return false;
        }
        return true;
    }

    private int FindNearerNeighbour(int cell, float[] distances)
    {
        var best = cell;
        foreach (var (x, z, _) in Neighbours)
        {
            if (Neighbour(cell, x, z) is { } neighbour && distances[neighbour] < distances[best])
                best = neighbour;
        }
        return best;
    }

    private float[] ComputeDistances(int goal)
    {
        var distances = new float[_blocked.Length];
        Array.Fill(distances, float.PositiveInfinity);
        distances[goal] = 0;
        var open = new PriorityQueue<int, float>();
        open.Enqueue(goal, 0);
        while (open.TryDequeue(out var cell, out var distance))
        {
            // The queue keeps old entries when a shorter way to a cell is found, so outdated ones
            // are skipped here.
            if (distance > distances[cell])
                continue;
            foreach (var (x, z, cost) in Neighbours)
            {
                if (Neighbour(cell, x, z) is not { } neighbour)
                    continue;
                // Blocked cells also get a distance so that an agent that was pushed into one can find its way out.
                var total = distance + (_blocked[neighbour] ? cost * 1000 : cost);
                if (total >= distances[neighbour])
                    continue;
                distances[neighbour] = total;
                open.Enqueue(neighbour, total);
            }
        }
        return distances;
    }

    private int? Neighbour(int cell, int x, int z)
    {
        // Column and row are checked separately because a bare index would wrap: with width 10,
        // cell 20 and x = -1 give column -1, not cell 19 in the previous row.
        var (column, row) = (cell % _width + x, cell / _width + z);
        return column >= 0 && column < _width && row >= 0 && row < _depth ? row * _width + column : null;
    }

    private int Cell(Vector2 point)
    {
        // Points on or beyond the edge map to a border cell: with 40 columns, 10 units from the
        // minimum gives 40, which becomes 39.
        var column = Math.Clamp((int)((point.X - _min.X) / CellSize), 0, _width - 1);
        var row = Math.Clamp((int)((point.Y - _min.Y) / CellSize), 0, _depth - 1);
        return row * _width + column;
    }

    private Vector2 Centre(int cell) => _min + new Vector2(cell % _width + 0.5f, cell / _width + 0.5f) * CellSize;
}
