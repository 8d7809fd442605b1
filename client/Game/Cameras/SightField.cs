using System.Numerics;
using System.Runtime.InteropServices;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Client.Game.Cameras;

/// <summary>
/// Signed distance field: how far any point on the ground is from the border of the area that the player's team sees.
/// </summary>
public sealed class SightField
{
    // The ground within this radius of a visible enemy counts as visible so that no cloud covers its feet.
    private const float EnemyRadius = 0.5f;

    // How far outside the field, to the left or right, the edge of the fog becomes a straight line.
    private const float SideMargin = 0.7f;

    private readonly List<Area> _visibleAreas = [];
    private readonly List<Vector2> _hiddenTerrains = [];
    private float _leftDepth;
    private float _rightDepth;

    /// <summary>The centres of the terrains that the team does not see.</summary>
    public ReadOnlySpan<Vector2> HiddenTerrains => CollectionsMarshal.AsSpan(_hiddenTerrains);

    /// <summary>Updates what the Home team sees.</summary>
    public void Update(State state)
    {
        _visibleAreas.Clear();
        _hiddenTerrains.Clear();
        foreach (var observer in state.Get<IHasFieldOfView>())
        {
            if (observer.Team == Team.Home && observer is IPositionable positioned)
                _visibleAreas.Add(new Area(ToGround(positioned.Position), observer.FieldOfView));
        }
        (_leftDepth, _rightDepth) = (FindVisibleDepth(Utils.WorldBounds.Min.X), FindVisibleDepth(Utils.WorldBounds.Max.X));
        foreach (var entity in state.Get<IHasVisibility>())
        {
            if (entity.Team != Team.Home && entity.VisibleBy(Team.Home) && entity is IPositionable positioned)
                _visibleAreas.Add(new Area(ToGround(positioned.Position), EnemyRadius));
        }
        foreach (var terrain in state.Get<TerrainEntity>())
        {
            if (!terrain.VisibleBy(Team.Home))
                _hiddenTerrains.Add(ToGround(terrain.Position));
        }
    }

    /// <summary>
    /// Returns the distance between an object and the visible area, and the direction that leads further out. The distance is negative
    /// inside the visible area.
    /// </summary>
    /// <param name="radius">Half the width and depth of the object, or zero for a point.</param>
    public (float Distance, Vector2 Away) Find(Vector2 position, Vector2 radius = default)
    {
        if (Math.Abs(position.X) > Utils.WorldBounds.Max.X + SideMargin)
            return (position.Y - radius.Y - (position.X < 0 ? _leftDepth : _rightDepth), Vector2.UnitY);
        // Around the field, the fog is the same as at the nearest point of the field.
        position = Vector2.Clamp(position, Utils.WorldBounds.Min, Utils.WorldBounds.Max);
        var (distance, away) = (float.MaxValue, Vector2.UnitY);
        foreach (var area in _visibleAreas)
        {
            var direction = position - area.Centre;
            var length = direction.Length();
            direction = length > 0 ? direction / length : Vector2.UnitY;
            var areaDistance = length - area.Radius - (radius * direction).Length();
            if (areaDistance < distance)
                (distance, away) = (areaDistance, direction);
        }
        return (distance, away);
    }

    private static Vector2 ToGround(Vector3 point) => new(point.X, point.Z);

    /// <summary>Returns how deep the team sees along one side of the field, or float.MaxValue if it sees to the far end.</summary>
    private float FindVisibleDepth(float side)
    {
        var depth = 0f;
        foreach (var (centre, radius) in _visibleAreas)
        {
            var across = side - centre.X;
            if (Math.Abs(across) < radius)
                depth = Math.Max(depth, centre.Y + MathF.Sqrt(radius * radius - across * across));
        }
        return depth < Utils.WorldBounds.Max.Y ? depth : float.MaxValue;
    }

    private readonly record struct Area(Vector2 Centre, float Radius);
}
