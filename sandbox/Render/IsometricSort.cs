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
    public void Meet(IsometricSort other)
    {
        var touches = Bounds.Overlaps(other.Bounds);
        Note(other, touches);
        other.Note(this, touches);
    }

    /// <summary>Forgets all that it touches.</summary>
    public void Part()
    {
        foreach (var other in _overlaps.ToArray())
        {
            Note(other, touches: false);
            other.Note(this, touches: false);
        }
    }

    private void Note(IsometricSort other, bool touches)
    {
        if (touches ? _overlaps.Add(other) : _overlaps.Remove(other))
            (touches ? OnOverlapAdded : OnOverlapRemoved)?.Invoke(other);
    }
}
