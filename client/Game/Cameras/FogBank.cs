using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.Cameras;

/// <summary>A cloud of the fog.</summary>
/// <param name="Shift">How far it has moved from its place in the rows.</param>
/// <param name="Size">Its share of its full size.</param>
/// <param name="Depth">How deep in the fog it lies, from 0 at the hem to 1.</param>
/// <param name="Opacity">0 where there is none.</param>
public readonly record struct Cloud(Vector2 Shift, float Size, float Depth, float Opacity)
{
    // Half a shade of a colour.
    private const float MinOpacity = 0.002f;

    /// <summary>Lets it drift towards another state. It appears and vanishes on the spot and in its full size: a row of small ones would look like beads.</summary>
    public Cloud Approach(in Cloud target, float fraction)
    {
        var opacity = float.Lerp(Opacity, target.Opacity, fraction);
        // Smoothing alone would never end, and all that are gone be drawn for ever.
        if (target.Opacity <= 0)
            return opacity < MinOpacity ? default : this with { Opacity = opacity };
        if (Opacity < 0.05f)
            return target with { Opacity = opacity };
        return new Cloud(Vector2.Lerp(Shift, target.Shift, fraction), float.Lerp(Size, target.Size, fraction), float.Lerp(Depth, target.Depth, fraction), opacity);
    }
}

/// <summary>
/// Lays rows of clouds over what the player's side does not see. Those at the border give way until they only touch it, so
/// that the fog ends where the sight does.
/// </summary>
public sealed class FogBank
{
    public const int Columns = 14;
    public const int Rows = 24;

    /// <summary>Between clouds, in world units: across the field and into its depth.</summary>
    public static readonly Vector2 Spacing = new(1.4f, 1.8f);

    /// <summary>The place of the first cloud on the ground.</summary>
    public static readonly Vector2 Corner = new(-9.3f, -1.5f);

    // How far clouds reach into what is seen: the ground between two of them is covered, too.
    private const float Overlap = 0.35f;

    // Clouds whose place lies farther than this within the sight vanish; the others crowd up to that far beyond it.
    private const float InnerMargin = 0.9f;
    private const float OuterMargin = 3.5f;

    // Where the bright hem begins to end, and where it has ended.
    private const float EdgeStart = 1;
    private const float EdgeEnd = 2.5f;

    // How often a cloud moves on when giving way to one observer brings it before another.
    private const int MaxSteps = 6;

    // Clouds that would stay smaller than this vanish, and fewer than so many by themselves: they would look like dirt.
    private const float MinSize = 0.5f;
    private const int MinPatchSize = 9;

    // Neighbours that have moved farther apart than this do not hang together.
    private const float MaxNeighbourDistance = 2.4f;

    // How many places from its own a cloud can lie over something.
    private const int MaxReach = 3;

    // Exponential smoothing, per second.
    private const float Response = 5;

    private readonly SightField _sight = new();
    private readonly Cloud[] _targets = new Cloud[Columns * Rows];
    private readonly Cloud[] _clouds = new Cloud[Columns * Rows];
    private bool _initialized;

    /// <summary>Half the width and depth of a cloud of full size on the ground.</summary>
    public Vector2 Radius { get; set; } = Vector2.One;

    /// <summary>A cloud by its column and row. The outermost ones go on for ever.</summary>
    public ref readonly Cloud this[int column, int row] => ref _clouds[Math.Clamp(row, 0, Rows - 1) * Columns + Math.Clamp(column, 0, Columns - 1)];

    /// <summary>Where a cloud lies now.</summary>
    public Vector2 GetPosition(int column, int row) => GetGridPosition(column, row) + this[column, row].Shift;

    /// <summary>Looks where clouds have to be now.</summary>
    public void Update(State state)
    {
        _sight.Update(state);
        for (var i = 0; i < _targets.Length; i++)
            _targets[i] = PlaceOutOfSight(GetGridPosition(i % Columns, i / Columns));
        RemoveSmallPatches();
        foreach (var position in _sight.HiddenTerrains)
            CoverTerrain(position);
    }

    /// <summary>Lets the clouds drift to where they have to be.</summary>
    public void Drift(float seconds)
    {
        var fraction = _initialized ? Math.Min(Response * seconds, 1) : 1;
        for (var i = 0; i < _clouds.Length; i++)
            _clouds[i] = _clouds[i].Approach(_targets[i], fraction);
        _initialized = true;
    }

    /// <summary>How much clouds cover a point on the ground, from 0 to 1. All is covered until somebody has looked.</summary>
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
                // A smooth edge: what is faded by it must not flicker.
                cover = Math.Max(cover, Math.Clamp((1.2f - offset.LengthSquared()) / 0.4f, 0, 1) * cloud.Opacity);
            }
        }
        return cover;
    }

    /// <summary>Fetches a cloud for a terrain that is not seen but lies between all others.</summary>
    private void CoverTerrain(Vector2 position)
    {
        if (_sight.Find(position).Distance < 0 || CoverAt(_targets, position) >= 1)
            return;
        var (column, row) = FindNearestCell(position);
        var (chosen, least) = (0, float.MaxValue);
        for (var y = Math.Max(row - 1, 0); y <= Math.Min(row + 1, Rows - 1); y++)
        {
            for (var x = Math.Max(column - 1, 0); x <= Math.Min(column + 1, Columns - 1); x++)
            {
                // Rather one that is not needed elsewhere.
                var cost = Vector2.Distance(GetGridPosition(x, y), position) + 2 * _targets[y * Columns + x].Opacity;
                if (cost < least)
                    (chosen, least) = (y * Columns + x, cost);
            }
        }
        _targets[chosen] = new Cloud(position - GetGridPosition(chosen % Columns, chosen / Columns), Math.Max(FindFittingSize(position), MinSize), 0, 1);
    }

    /// <summary>Finds where a cloud belongs that has a place in the rows: the nearer to the border, the closer it crowds to it.</summary>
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

    /// <summary>The share of its size for which a cloud has room at a place.</summary>
    private float FindFittingSize(Vector2 position)
    {
        var (clearance, away) = _sight.Find(position, Radius);
        return Math.Min(1 + (clearance + Overlap) / (Radius * away).Length(), 1);
    }

    /// <summary>Takes away the few clouds that lie by themselves where there is no terrain.</summary>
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

    /// <summary>Flood fill: collects the clouds that hang together with one, and returns their number.</summary>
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
                    if (visited[neighbour] || _targets[neighbour].Opacity <= 0 || Vector2.Distance(GetTargetPosition(neighbour), GetTargetPosition(patch[next])) > MaxNeighbourDistance)
                        continue;
                    visited[neighbour] = true;
                    patch[count++] = neighbour;
                }
            }
        }
        return count;
    }

    /// <summary>Whether some clouds cover a terrain.</summary>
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
