using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Sample.Render;

/// <summary>A sprite whose place in the order of drawing follows from its height in the picture.</summary>
public sealed class IsometricSort : Component
{
    /// <summary>How finely heights are told apart, per unit.</summary>
    private const int Steps = 1000;

    private readonly HashSet<IsometricSort> _overlaps = [];

    /// <summary>The size of the upright box around the object by which it touches others.</summary>
    [Authored]
    private Vector2 _size;

    /// <summary>The others that it touches now.</summary>
    public IReadOnlySet<IsometricSort> Overlaps => _overlaps;

    /// <summary>The higher in the picture, the larger.</summary>
    public int IsometricOrder => (int)(Object.Position.Y * Steps);

    /// <summary>What is drawn later covers what is drawn earlier.</summary>
    public int Order
    {
        set => Require<SpriteRenderer>().Layer = value;
    }

    private Box Bounds
    {
        get
        {
            var centre = new Vector2(Object.Position.X, Object.Position.Y);
            return new Box(centre - _size / 2, centre + _size / 2);
        }
    }

    /// <summary>Notes whether another one is touched now; true when that has changed.</summary>
    public bool Meet(IsometricSort other) =>
        Bounds.Overlaps(other.Bounds) ? _overlaps.Add(other) | other._overlaps.Add(this) : _overlaps.Remove(other) | other._overlaps.Remove(this);

    /// <summary>Forgets all that it touches.</summary>
    public void Part()
    {
        foreach (var other in _overlaps)
            other._overlaps.Remove(this);
        _overlaps.Clear();
    }
}
