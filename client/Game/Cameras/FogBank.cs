using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.Cameras;

/// <summary>A cloud of the fog.</summary>
/// <param name="Shift">How far it has moved from its position in the grid.</param>
/// <param name="Size">Its size as a fraction of the full size.</param>
/// <param name="Depth">How deep it is inside the fog, from 0 at the edge to 1.</param>
/// <param name="Opacity">The opacity, or 0 if there is no cloud.</param>
public readonly record struct Cloud(Vector2 Shift, float Size, float Depth, float Opacity)
{
    // The lowest visible opacity: half a step of an 8-bit colour.
    private const float MinOpacity = 0.002f;

    /// <summary>
    /// Returns this cloud, moved a fraction of the way towards another state. New clouds fade in at their final position and size,
    /// and old ones fade out where they are.
    /// </summary>
    public Cloud Approach(in Cloud target, float fraction)
    {
        var opacity = float.Lerp(Opacity, target.Opacity, fraction);
        // Exponential smoothing never reaches zero, so without this limit, invisible clouds would be drawn forever.
        if (target.Opacity <= 0)
            return opacity < MinOpacity ? default : this with { Opacity = opacity };
        if (Opacity < 0.05f)
            return target with { Opacity = opacity };
        return new Cloud(
            Vector2.Lerp(Shift, target.Shift, fraction),
            float.Lerp(Size, target.Size, fraction),
            float.Lerp(Depth, target.Depth, fraction),
            opacity);
    }
}

/// <summary>
/// Lays a grid of clouds over everything that the player's team does not see. Clouds at the border are pushed outwards until they
/// hardly overlap the visible area.
/// </summary>
public sealed class FogBank
{
    public const int Columns = 14;
    public const int Rows = 24;

    /// <summary>The distance between clouds in world units, across the field and into its depth.</summary>
    public static readonly Vector2 Spacing = new(1.4f, 1.8f);

    /// <summary>The ground position of the cloud in column 0, row 0.</summary>
    public static readonly Vector2 Corner = new(-9.3f, -1.5f);

    // How far clouds reach into the visible area. If they only touched its border, the ground between two clouds would be uncovered.
    private const float Overlap = 0.35f;

    // Clouds are pushed if they are at most this far inside or outside the visible area. Clouds further inside vanish.
    private const float InnerMargin = 0.9f;
    private const float OuterMargin = 3.5f;

    // The distances from the visible area at which the bright edge of the fog starts to fade, and at which it has disappeared.
    private const float EdgeStart = 1;
    private const float EdgeEnd = 2.5f;

    // The maximum number of times that a cloud is pushed. Pushing it away from one observer can bring it closer to another.
    private const int MaxSteps = 6;

    // The minimum size of a cloud, as a fraction of its full size. Smaller clouds would look like dirt.
    private const float MinSize = 0.5f;

    // The minimum number of clouds in a patch. Smaller patches are removed unless they cover an unseen terrain.
    private const int MinPatchSize = 9;

    // Neighbouring clouds belong to the same patch if they are at most this far apart.
    private const float MaxNeighbourDistance = 2.4f;

    // The largest distance, in cells, between a cloud's own grid cell and anything that the cloud covers.
    private const int MaxReach = 3;

    // The rate at which clouds approach their target state (exponential smoothing, per second).
    private const float Response = 5;

    private readonly SightField _sight = new();
    private readonly Cloud[] _targets = new Cloud[Columns * Rows];
    private readonly Cloud[] _clouds = new Cloud[Columns * Rows];
    private bool _initialized;

    /// <summary>Half the width and depth that a cloud of full size covers on the ground.</summary>
    public Vector2 Radius { get; set; } = Vector2.One;

    /// <summary>Returns a cloud by column and row. Outside the grid, the outermost clouds repeat.</summary>
    public ref readonly Cloud this[int column, int row] => ref _clouds[Math.Clamp(row, 0, Rows - 1) * Columns + Math.Clamp(column, 0, Columns - 1)];

    /// <summary>Returns the current position of a cloud.</summary>
    public Vector2 GetPosition(int column, int row) => GetGridPosition(column, row) + this[column, row].Shift;

    /// <summary>Works out where the clouds should be now.</summary>
    public void Update(State state)
    {
        _sight.Update(state);
        for (var i = 0; i < _targets.Length; i++)
            _targets[i] = PlaceOutOfSight(GetGridPosition(i % Columns, i / Columns));
        RemoveSmallPatches();
        foreach (var position in _sight.HiddenTerrains)
            CoverTerrain(position);
    }

    /// <summary>Moves the clouds towards where they should be. The first call moves them there immediately.</summary>
    public void Drift(float seconds)
    {
        var fraction = _initialized ? Math.Min(Response * seconds, 1) : 1;
        for (var i = 0; i < _clouds.Length; i++)
            _clouds[i] = _clouds[i].Approach(_targets[i], fraction);
        _initialized = true;
    }

    /// <summary>
    /// Returns how much clouds cover a point on the ground, from 0 to 1. Everything is covered before the first <see
    /// cref="Drift"/>.
    /// </summary>
    public float CoverAt(Vector2 point) => _initialized ? CoverAt(_clouds, point) : 1;

    private static Vector2 GetGridPosition(int column, int row) => Corner + new Vector2(column + row % 2 * 0.5f, row) * Spacing;

    private static (int Column, int Row) FindNearestCell(Vector2 point)
    {
        var row = (int)MathF.Round((point.Y - Corner.Y) / Spacing.Y);
        return ((int)MathF.Round((point.X - Corner.X) / Spacing.X - row % 2 * 0.5f), row);
    }

    private Vector2 GetTargetPosition(int cloud) => GetGridPosition(cloud % Columns, cloud / Columns) + _targets[cloud].Shift;

    private float CoverAt(Cloud[] clouds, Vector2 point)
    {
        var (column, row) = FindNearestCell(point);
        var cover = 0f;
        for (var y = Math.Max(row - MaxReach, 0); y <= Math.Min(row + MaxReach, Rows - 1); y++)
        {
            for (var x = Math.Max(column - MaxReach, 0); x <= Math.Min(column + MaxReach, Columns - 1); x++)
            {
                var cloud = clouds[y * Columns + x];
                if (cloud.Opacity <= 0)
                    continue;
                var offset = (point - GetGridPosition(x, y) - cloud.Shift) / (Radius * cloud.Size);
                // Soft edge: some sprites fade under clouds and would flicker at a hard edge.
                cover = Math.Max(cover, Math.Clamp((1.2f - offset.LengthSquared()) / 0.4f, 0, 1) * cloud.Opacity);
            }
        }
        return cover;
    }

    /// <summary>
    /// Moves a cloud over an unseen terrain that is not fully covered yet, if there is enough room for the cloud.
    /// </summary>
    private void CoverTerrain(Vector2 position)
    {
        var size = FindFittingSize(position);
        // In a smaller gap, the cloud would look like a hole in the terrain.
        if (size < MinSize || CoverAt(_targets, position) >= 1)
            return;
        var (column, row) = FindNearestCell(position);
        var (chosen, least) = (0, float.MaxValue);
        for (var y = Math.Max(row - 1, 0); y <= Math.Min(row + 1, Rows - 1); y++)
        {
            for (var x = Math.Max(column - 1, 0); x <= Math.Min(column + 1, Columns - 1); x++)
            {
                // Prefers clouds that are not shown, because the others are needed where they are.
                var cost = Vector2.Distance(GetGridPosition(x, y), position) + 2 * _targets[y * Columns + x].Opacity;
                if (cost < least)
                    (chosen, least) = (y * Columns + x, cost);
            }
        }
        _targets[chosen] = new Cloud(position - GetGridPosition(chosen % Columns, chosen / Columns), size, 0, 1);
    }

    /// <summary>Returns the cloud for a grid position, pushed out of the visible area.</summary>
    private Cloud PlaceOutOfSight(Vector2 position)
    {
        var distance = _sight.Find(position).Distance;
        if (distance < -InnerMargin)
            return default;
        var fraction = Math.Min((distance + InnerMargin) / (OuterMargin + InnerMargin), 1);
        var targetClearance = float.Lerp(-Overlap, OuterMargin - Radius.Y, fraction * fraction);
        var shift = Vector2.Zero;
        for (var steps = 0; steps < MaxSteps; steps++)
        {
            var (clearance, away) = _sight.Find(position + shift, Radius);
            if (clearance >= targetClearance)
                break;
            shift += away * (targetClearance - clearance);
        }
        var size = FindFittingSize(position + shift);
        return size < MinSize ? default : new Cloud(shift, size, Math.Clamp((distance - EdgeStart) / (EdgeEnd - EdgeStart), 0, 1), 1);
    }

    /// <summary>
    /// Returns how large a cloud can be at a position without reaching too far into the visible area, as a fraction of its full size.
    /// </summary>
    private float FindFittingSize(Vector2 position)
    {
        var (clearance, away) = _sight.Find(position, Radius);
        return Math.Min(1 + (clearance + Overlap) / (Radius * away).Length(), 1);
    }

    /// <summary>Removes small patches of clouds that cover no unseen terrain.</summary>
    private void RemoveSmallPatches()
    {
        Span<bool> visited = stackalloc bool[_targets.Length];
        Span<int> patch = stackalloc int[_targets.Length];
        for (var i = 0; i < _targets.Length; i++)
        {
            if (visited[i] || _targets[i].Opacity <= 0)
                continue;
            var clouds = patch[..FindPatch(i, patch, visited)];
            if (clouds.Length >= MinPatchSize || CoversTerrain(clouds))
                continue;
            foreach (var cloud in clouds)
                _targets[cloud] = default;
        }
    }

    /// <summary>Flood fill: collects the clouds that are connected to the given one and returns their number.</summary>
    private int FindPatch(int first, Span<int> patch, Span<bool> visited)
    {
        visited[first] = true;
        patch[0] = first;
        var count = 1;
        for (var next = 0; next < count; next++)
        {
            var (column, row) = (patch[next] % Columns, patch[next] / Columns);
            for (var y = Math.Max(row - 1, 0); y <= Math.Min(row + 1, Rows - 1); y++)
            {
                for (var x = Math.Max(column - 1, 0); x <= Math.Min(column + 1, Columns - 1); x++)
                {
                    var neighbour = y * Columns + x;
                    if (visited[neighbour] || _targets[neighbour].Opacity <= 0
                        || Vector2.Distance(GetTargetPosition(neighbour), GetTargetPosition(patch[next])) > MaxNeighbourDistance)
                        continue;
                    visited[neighbour] = true;
                    patch[count++] = neighbour;
                }
            }
        }
        return count;
    }

    /// <summary>Whether any of the clouds covers an unseen terrain.</summary>
    private bool CoversTerrain(ReadOnlySpan<int> clouds)
    {
        foreach (var cloud in clouds)
        {
            var centre = GetTargetPosition(cloud);
            foreach (var position in _sight.HiddenTerrains)
            {
                if (Vector2.Distance(position, centre) < Radius.X)
                    return true;
            }
        }
        return false;
    }
}
