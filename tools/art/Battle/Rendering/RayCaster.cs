using System.Numerics;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle.Rendering;

/// <summary>
/// Sphere tracing: follows parallel rays through a model that consists of signed distance functions. A grid across
/// the rays keeps the number of shapes per ray small.
/// </summary>
public sealed class RayCaster
{
    private const int MaxSteps = 110;

    private readonly Vector3 _right, _up, _direction;
    private readonly float _cellSize, _left, _bottom;
    private readonly int _columns, _rows;
    private readonly Cell[] _cells;

    public RayCaster(Shape[] shapes, Vector3 direction, float cellSize)
    {
        _direction = direction;
        _right = MathF.Abs(direction.X) < 1e-6f ? Vector3.UnitX : Vector3.Normalize(Vector3.Cross(direction, Vector3.UnitY));
        _up = Vector3.Cross(_right, direction);
        _cellSize = cellSize;
        _left = shapes.Min(s => Vector3.Dot(s.Center, _right) - s.BoundingRadius);
        _bottom = shapes.Min(s => Vector3.Dot(s.Center, _up) - s.BoundingRadius);
        _columns = (int)((shapes.Max(s => Vector3.Dot(s.Center, _right) + s.BoundingRadius) - _left) / cellSize) + 1;
        _rows = (int)((shapes.Max(s => Vector3.Dot(s.Center, _up) + s.BoundingRadius) - _bottom) / cellSize) + 1;
        _cells = BuildGrid(shapes);
    }

    public readonly record struct Cell(Shape[] Shapes, float Near, float Far);

    public Cell At(Vector3 point)
    {
        var column = (int)MathF.Floor((Vector3.Dot(point, _right) - _left) / _cellSize);
        var row = (int)MathF.Floor((Vector3.Dot(point, _up) - _bottom) / _cellSize);
        return column < 0 || row < 0 || column >= _columns || row >= _rows ? new Cell([], 0, 0) : _cells[row * _columns + column];
    }

    public static float Distance(Shape[] shapes, Vector3 point, out Shape? nearest)
    {
        var distance = float.MaxValue;
        nearest = null;
        foreach (var shape in shapes)
        {
            var outside = Vector3.Distance(point, shape.Center) - shape.BoundingRadius;
            if (outside >= distance)
                continue;
            // At a distance, the bounding sphere is accurate enough.
            var next = outside > .25f ? outside + .02f : shape.Distance(point);
            if (next < distance)
                (distance, nearest) = (next, shape);
        }

        return distance;
    }

    /// <summary>
    /// Cone tracing: returns all shapes that a thick ray through a point may touch, and the depth at which it may
    /// first touch one. Returns an empty cell if it misses all shapes.
    /// </summary>
    public Cell TraceCone(Vector3 point, float radius)
    {
        var cell = At(point);
        var shapes = Array.FindAll(cell.Shapes, s =>
        {
            var across = s.Center - point;
            across -= _direction * Vector3.Dot(across, _direction);
            return across.LengthSquared() < (s.BoundingRadius + radius) * (s.BoundingRadius + radius);
        });
        var start = Vector3.Dot(point, _direction);
        var along = cell.Near;
        for (var step = 0; shapes.Length > 0 && along < cell.Far; step++)
        {
            var distance = Distance(shapes, point + _direction * (along - start), out _) - radius;
            if (distance < radius || step == MaxSteps)
                return new Cell(shapes, along, cell.Far);
            along += distance * .95f;
        }

        return new Cell([], 0, 0);
    }

    /// <summary>Returns the first shape on the ray through a point, or null. The point can be anywhere on the ray.</summary>
    public Shape? Hit(Vector3 point, float precision, out Vector3 place) => Hit(At(point), point, precision, out place);

    /// <summary>Returns the first of the cell's shapes on the ray through a point, or null.</summary>
    public Shape? Hit(Cell cell, Vector3 point, float precision, out Vector3 place)
    {
        place = point;
        var start = Vector3.Dot(point, _direction);
        for (var (step, along) = (0, cell.Near); step < MaxSteps && along < cell.Far; step++)
        {
            place = point + _direction * (along - start);
            var distance = Distance(cell.Shapes, place, out var nearest);
            if (distance < precision)
                return nearest;
            along += distance * .95f;
        }

        return null;
    }

    /// <summary>Soft shadows: returns how clear the path along the ray is from a point onwards, from 0 (blocked) to 1 (clear).</summary>
    public float Openness(Vector3 point, float sharpness)
    {
        var cell = At(point);
        var start = Vector3.Dot(point, _direction);
        var open = 1f;
        for (var (step, along) = (0, MathF.Max(start + .01f, cell.Near)); step < 60 && along < cell.Far; step++)
        {
            var travelled = along - start;
            var distance = Distance(cell.Shapes, point + _direction * travelled, out _);
            open = MathF.Min(open, .5f + .5f * sharpness * distance / MathF.Max(travelled, .15f));
            if (open <= 0)
                return 0;
            along += MathF.Max(MathF.Abs(distance) * .9f, .012f);
        }

        return open * open * (3 - 2 * open);
    }

    private Cell[] BuildGrid(Shape[] shapes)
    {
        var members = new List<Shape>?[_columns * _rows];
        foreach (var shape in shapes)
        {
            var (x, y) = (Vector3.Dot(shape.Center, _right) - _left, Vector3.Dot(shape.Center, _up) - _bottom);
            var radius = shape.BoundingRadius;
            var lastRow = Math.Min(_rows - 1, (int)((y + radius) / _cellSize));
            var lastColumn = Math.Min(_columns - 1, (int)((x + radius) / _cellSize));
            for (var row = Math.Max(0, (int)((y - radius) / _cellSize)); row <= lastRow; row++)
            {
                for (var column = Math.Max(0, (int)((x - radius) / _cellSize)); column <= lastColumn; column++)
                {
                    var gap = new Vector2(
                        Math.Clamp(x, column * _cellSize, (column + 1) * _cellSize) - x,
                        Math.Clamp(y, row * _cellSize, (row + 1) * _cellSize) - y);
                    if (gap.LengthSquared() <= radius * radius)
                        (members[row * _columns + column] ??= []).Add(shape);
                }
            }
        }

        return [.. members.Select(m => m == null ? new Cell([], 0, 0) : new Cell(
            [.. m.OrderBy(s => Vector3.Dot(s.Center, _direction))],
            m.Min(s => Vector3.Dot(s.Center, _direction) - s.BoundingRadius),
            m.Max(s => Vector3.Dot(s.Center, _direction) + s.BoundingRadius)))];
    }
}
