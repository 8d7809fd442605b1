using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;

namespace Taloran.Sample.Render;

/// <summary>A sprite for isometric depth sorting. Its order depends on its height on the screen.</summary>
public sealed class IsometricSort : Component
{
    /// <summary>The number of different heights per world unit that sorting can distinguish.</summary>
    private const int Steps = 1000;

    private readonly HashSet<IsometricSort> _overlaps = [];

    /// <summary>The size of the box around the object. Sprites overlap if their boxes do.</summary>
    [Authored]
    private Vector2 _size;

    /// <summary>Raised with another sprite when the two start to overlap.</summary>
    public event Action<IsometricSort>? OnOverlapAdded;

    /// <summary>Raised with another sprite when the two no longer overlap.</summary>
    public event Action<IsometricSort>? OnOverlapRemoved;

    /// <summary>The sprites that overlap with this one.</summary>
    public IReadOnlySet<IsometricSort> Overlaps => _overlaps;

    /// <summary>Larger for sprites that are higher on the screen.</summary>
    public int IsometricOrder => (int)(Object.Position.Y * Steps);

    /// <summary>The drawing order. A sprite covers those with a lower order.</summary>
    public int Order
    {
        get => Require<SpriteRenderer>().Layer;
        set => Require<SpriteRenderer>().Layer = value;
    }

    /// <summary>The name of the texture that contains the current sprite, or null.</summary>
    public string? AtlasName => Require<SpriteRenderer>().Sprite?.Page is ImagePage page ? Path.GetFileNameWithoutExtension(page.Path) : null;

    private Box Bounds
    {
        get
        {
            var centre = new Vector2(Object.Position.X, Object.Position.Y);
            return new Box(centre - _size / 2, centre + _size / 2);
        }
    }

    /// <summary>Sets the order from the height alone, for sprites that never move.</summary>
    public void StaticSort() => Order = -IsometricOrder;

    public void ClearOrder() => Order = 0;

    /// <summary>Updates whether this sprite overlaps with another one.</summary>
    public void UpdateOverlap(IsometricSort other)
    {
        var overlaps = Bounds.Overlaps(other.Bounds);
        SetOverlap(other, overlaps);
        other.SetOverlap(this, overlaps);
    }

    /// <summary>Ends all overlaps with other sprites and raises the events of both sprites.</summary>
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
