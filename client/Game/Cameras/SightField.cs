using System.Numerics;
using System.Runtime.InteropServices;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Client.Game.Cameras;

/// <summary>Signed distance field: how far any place on the ground lies from the border of what the player's side sees.</summary>
public sealed class SightField
{
    // How much of the ground around an enemy counts as seen with it: nobody stands with one foot in the fog.
    private const float Room = 0.5f;

    // Beyond the sides of the field the fog has a straight hem; it begins this far from them.
    private const float Beach = 0.7f;

    private readonly List<Area> _seen = [];
    private readonly List<Vector2> _unseen = [];
    private float _leftEnd;
    private float _rightEnd;

    /// <summary>The middles of terrains that are not seen.</summary>
    public ReadOnlySpan<Vector2> Unseen => CollectionsMarshal.AsSpan(_unseen);

    /// <summary>Takes over what the side Home sees now.</summary>
    public void Update(State state)
    {
        _seen.Clear();
        _unseen.Clear();
        foreach (var observer in state.Get<IHasFieldOfView>())
        {
            if (observer.Team == Team.Home && observer is IPositionable positioned)
                _seen.Add(new Area(Flatten(positioned.Position), observer.FieldOfView));
        }
        (_leftEnd, _rightEnd) = (FindEnd(Utils.WorldBounds.Min.X), FindEnd(Utils.WorldBounds.Max.X));
        foreach (var thing in state.Get<IHasVisibility>())
        {
            if (thing.Team != Team.Home && thing.VisibleBy(Team.Home) && thing is IPositionable positioned)
                _seen.Add(new Area(Flatten(positioned.Position), Room));
        }
        foreach (var terrain in state.Get<TerrainEntity>())
        {
            if (!terrain.VisibleBy(Team.Home))
                _unseen.Add(Flatten(terrain.Position));
        }
    }

    /// <summary>How far something lies beyond what is seen, less than 0 within it, and the way that leads farther out.</summary>
    /// <param name="radius">Half the width and depth of what lies there.</param>
    public (float Distance, Vector2 Away) Find(Vector2 place, Vector2 radius = default)
    {
        if (Math.Abs(place.X) > Utils.WorldBounds.Max.X + Beach)
            return (place.Y - radius.Y - (place.X < 0 ? _leftEnd : _rightEnd), Vector2.UnitY);
        // The sea is covered as the beach before it is.
        place = Vector2.Clamp(place, Utils.WorldBounds.Min, Utils.WorldBounds.Max);
        var (distance, away) = (float.MaxValue, Vector2.UnitY);
        foreach (var area in _seen)
        {
            var way = place - area.Centre;
            var length = way.Length();
            way = length > 0 ? way / length : Vector2.UnitY;
            var beyond = length - area.Radius - (radius * way).Length();
            if (beyond < distance)
                (distance, away) = (beyond, way);
        }
        return (distance, away);
    }

    private static Vector2 Flatten(Vector3 point) => new(point.X, point.Z);

    /// <summary>How deep into the field one of its sides is seen.</summary>
    private float FindEnd(float side)
    {
        var end = 0f;
        foreach (var (eye, radius) in _seen)
        {
            var across = side - eye.X;
            if (Math.Abs(across) < radius)
                end = Math.Max(end, eye.Y + MathF.Sqrt(radius * radius - across * across));
        }
        return end < Utils.WorldBounds.Max.Y ? end : float.MaxValue;
    }

    private readonly record struct Area(Vector2 Centre, float Radius);
}
