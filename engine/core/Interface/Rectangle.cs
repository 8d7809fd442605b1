using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>
/// The area of an object in a user interface, attached to the area of its parent. If there is no parent, it is attached to the screen,
/// where one world unit is one pixel.
/// </summary>
public sealed class Rectangle : Placement
{
    private Vector2 _anchorMin = new(0.5f);
    private Vector2 _anchorMax = new(0.5f);
    private Vector2 _pivot = new(0.5f);
    private Vector2 _offset;
    private Vector2 _sizeOffset;
    private Vector2 _contentShift;
    private Vector2 _size;

    /// <summary>Sets <see cref="AnchorMin"/>, <see cref="AnchorMax"/> and <see cref="Pivot"/>.</summary>
    public Anchor Anchor
    {
        set
        {
            var span = value.Span();
            (AnchorMin, AnchorMax, Pivot) = (span.Min, span.Max, span.Centre);
        }
    }

    /// <summary>The point that the lower left corner follows, as fractions of the parent's area.</summary>
    public Vector2 AnchorMin
    {
        get => _anchorMin;
        set => SetAndInvalidate(ref _anchorMin, value);
    }

    /// <summary>The point that the upper right corner follows, as fractions of the parent's area.</summary>
    public Vector2 AnchorMax
    {
        get => _anchorMax;
        set => SetAndInvalidate(ref _anchorMax, value);
    }

    /// <summary>
    /// The point of the area that is at the object's position, as fractions of the size. The area is rotated and scaled around this point.
    /// </summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set => SetAndInvalidate(ref _pivot, value);
    }

    /// <summary>The distance of the pivot from the anchors.</summary>
    public Vector2 Offset
    {
        get => _offset;
        set => SetAndInvalidate(ref _offset, value);
    }

    /// <summary>The difference between the size of the area and the distance between its anchors.</summary>
    public Vector2 SizeOffset
    {
        get => _sizeOffset;
        set => SetAndInvalidate(ref _sizeOffset, value);
    }

    /// <summary>The horizontal offset, positive to the right.</summary>
    public float X
    {
        get => _offset.X;
        set => Offset = _offset with { X = value };
    }

    /// <summary>The vertical offset, positive upwards.</summary>
    public float Y
    {
        get => _offset.Y;
        set => Offset = _offset with { Y = value };
    }

    /// <summary>The width, or the horizontal <see cref="SizeOffset"/> if the area stretches horizontally.</summary>
    public float Width
    {
        get => _sizeOffset.X;
        set => SizeOffset = _sizeOffset with { X = value };
    }

    /// <summary>The height, or the vertical <see cref="SizeOffset"/> if the area stretches vertically.</summary>
    public float Height
    {
        get => _sizeOffset.Y;
        set => SizeOffset = _sizeOffset with { Y = value };
    }

    /// <summary>The actual size, whatever the anchors are.</summary>
    public Vector2 Size
    {
        get
        {
            _ = Object.Position;
            return _size;
        }
        set => SizeOffset = value - ParentSize * (_anchorMax - _anchorMin);
    }

    /// <summary>The box that the area covers, relative to the object's position.</summary>
    public Box Area
    {
        get
        {
            var size = Size;
            return new Box(-_pivot * size, (Vector2.One - _pivot) * size);
        }
    }

    /// <summary>The smallest axis-aligned box around the area, in world coordinates. For areas on the screen, these are pixels.</summary>
    public Box Bounds
    {
        get
        {
            var (area, toWorld) = (Area, ToWorld);
            var (a, b) = (Vector2.Transform(area.Min, toWorld), Vector2.Transform(area.Max, toWorld));
            if (toWorld.M12 == 0)
                return new Box(Vector2.Min(a, b), Vector2.Max(a, b));
            var (c, d) = (Vector2.Transform(new Vector2(area.Min.X, area.Max.Y), toWorld), Vector2.Transform(new Vector2(area.Max.X, area.Min.Y), toWorld));
            return new Box(Vector2.Min(Vector2.Min(a, b), Vector2.Min(c, d)), Vector2.Max(Vector2.Max(a, b), Vector2.Max(c, d)));
        }
    }

    /// <summary>Converts positions relative to the object to world coordinates.</summary>
    public Matrix3x2 ToWorld
    {
        get
        {
            var (position, rotation, scale) = (Object.Position, Object.Rotation, Object.Scale);
            if (rotation.IsIdentity)
                return new Matrix3x2(scale.X, 0, 0, scale.Y, position.X, position.Y);
            var (right, up) = (Vector3.Transform(Vector3.UnitX, rotation) * scale.X, Vector3.Transform(Vector3.UnitY, rotation) * scale.Y);
            return new Matrix3x2(right.X, right.Y, up.X, up.Y, position.X, position.Y);
        }
    }

    /// <summary>How far the children are shifted. The area itself does not move.</summary>
    public Vector2 ContentShift
    {
        get => _contentShift;
        set => SetAndInvalidate(ref _contentShift, value);
    }

    /// <summary>How much larger the area is in this window than designed. The object's scale includes this, but also changes during animations.</summary>
    public float Magnification { get; set; } = 1;

    /// <summary>Whether the parent's <see cref="Interface.Layout"/> leaves the area where it is.</summary>
    public bool Free { get; set; }

    internal Graphic? Graphic { get; set; }

    internal Canvas? Canvas { get; set; }

    internal CanvasGroup? Group { get; set; }

    internal Layout? Layout { get; set; }

    /// <summary>Whether the object's descendants are only visible inside its area.</summary>
    internal bool Clips { get; set; }

    private Vector2 ParentSize => Object.Parent == null ? Host.Display.Size / Host.Display.Scale : Object.Parent.Rectangle?.Size ?? Vector2.Zero;

    /// <summary>Fills the parent's area.</summary>
    public void Stretch()
    {
        Anchor = Anchor.Stretch;
        (Offset, SizeOffset) = (Vector2.Zero, Vector2.Zero);
    }

    /// <summary>Whether the area contains a point in world coordinates. For areas on the screen, these are pixels.</summary>
    public bool Contains(Vector2 point) => Matrix3x2.Invert(ToWorld, out var toLocal) && Area.Contains(Vector2.Transform(point, toLocal));

    internal override float UpdatePosition(ref Vector3 position)
    {
        var parentSize = ParentSize;
        _size = parentSize * (_anchorMax - _anchorMin) + _sizeOffset;
        var unit = Object.Parent == null ? Host.Display.Scale : 1;
        var offset = (GetAnchorPoint(parentSize) + _offset) * unit;
        position = new Vector3(offset, position.Z);
        return unit;
    }

    internal override void MoveTo(Vector3 position) =>
        _offset = new Vector2(position.X, position.Y) / (Object.Parent == null ? Host.Display.Scale : 1) - GetAnchorPoint(ParentSize);

    /// <summary>Returns the point from which <see cref="Offset"/> is measured, relative to the parent's position.</summary>
    private Vector2 GetAnchorPoint(Vector2 parentSize)
    {
        var anchor = _anchorMin + (_anchorMax - _anchorMin) * _pivot;
        return Object.Parent?.Rectangle is { } parent ? (anchor - parent._pivot) * parentSize + parent._contentShift : anchor * parentSize;
    }

    private void SetAndInvalidate(ref Vector2 field, Vector2 value)
    {
        if (field == value)
            return;
        field = value;
        Object?.InvalidateWorldTransform();
    }
}
