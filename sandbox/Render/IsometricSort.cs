using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Sample.Render;

/// <summary>A sprite in an isometric depth sorting, whose order follows from its height in the picture.</summary>
public sealed class IsometricSort : Component
{
    /// <summary>How finely heights are told apart, per unit.</summary>
    private const int Steps = 1000;

    private readonly HashSet<IsometricSort> _overlaps = [];

    /// <summary>The size of the upright box around the object by which it touches others.</summary>
    [Authored]
    private Vector2 _size;

    /// <summary>Raised with another one when the two begin to touch.</summary>
    public event Action<IsometricSort>? OnOverlapAdded;

    /// <summary>Raised with another one when the two touch no more.</summary>
    public event Action<IsometricSort>? OnOverlapRemoved;

    /// <summary>The others that it touches now.</summary>
    public IReadOnlySet<IsometricSort> Overlaps => _overlaps;

    /// <summary>The higher in the picture, the larger.</summary>
    public int IsometricOrder => (int)(Object.Position.Y * Steps);

    /// <summary>What is drawn later covers what is drawn earlier.</summary>
    public int Order
    {
        get => Require<SpriteRenderer>().Layer;
        set => Require<SpriteRenderer>().Layer = value;
    }

    /// <summary>The name of the texture that the present sprite is on, or null.</summary>
    public string? AtlasName => Require<SpriteRenderer>().Sprite?.Page is ImagePage page ? Path.GetFileNameWithoutExtension(page.Path) : null;

    private Box Bounds
    {
        get
        {
            var centre = new Vector2(Object.Position.X, Object.Position.Y);
            return new Box(centre - _size / 2, centre + _size / 2);
        }
    }

    /// <summary>Takes its order from its height alone, for what never moves.</summary>
    public void StaticSort() => Order = -IsometricOrder;

    public void ClearOrder() => Order = 0;

    /// <summary>Notes whether another one is touched now.</summary>
    public void UpdateOverlap(IsometricSort other)
    {
        var overlaps = Bounds.Overlaps(other.Bounds);
        SetOverlap(other, overlaps);
        other.SetOverlap(this, overlaps);
    }

    /// <summary>Forgets all that it touches.</summary>
    public void ClearOverlaps()
    {
        foreach (var other in _overlaps.ToArray())
        {
            SetOverlap(other, overlaps: false);
            other.SetOverlap(this, overlaps: false);
        }
    }

    private void SetOverlap(IsometricSort other, bool overlaps)
    {
        if (overlaps ? _overlaps.Add(other) : _overlaps.Remove(other))
            (overlaps ? OnOverlapAdded : OnOverlapRemoved)?.Invoke(other);
    }
}
