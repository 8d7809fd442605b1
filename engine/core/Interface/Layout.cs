using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Automatic layout: arranges the visible children of its object whenever they or the available space change.</summary>
public abstract class Layout : Element
{
    private readonly List<Rectangle> _cells = [];
    private int _lastState;

    /// <summary>The space between neighbours.</summary>
    public Vector2 Spacing { get; set; }

    /// <summary>The space between the children and the edges of the area.</summary>
    public Vector2 Padding { get; set; }

    /// <summary>Whether the area adapts its width or height to its content. The derived class chooses which.</summary>
    public bool FitsContent { get; set; }

    /// <summary>The position of the children in the area if there is space left.</summary>
    public Anchor Align { get; set; } = Anchor.TopLeft;

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        Rectangle.Layout = this;
    }

    internal override void Detach() => Rectangle.Layout = null;

    /// <summary>
    /// If anything has changed, arranges the children again and returns true. It does not notice if other code has moved the children.
    /// </summary>
    internal bool Arrange()
    {
        _cells.Clear();
        var hash = new HashCode();
        hash.Add(Rectangle.Size);
        hash.Add((Spacing, Padding, FitsContent, Align));
        AddSettings(ref hash);
        var children = Object.Children;
        for (var i = 0; i < children.Count; i++)
        {
            if (children[i] is { ActiveSelf: true, Rectangle: { Free: false } cell })
                _cells.Add(cell);
        }
        var maxWidth = FitsContent ? 0 : GetMaxTextWidth(_cells);
        foreach (var cell in _cells)
        {
            Fit(cell.Graphic as Text, maxWidth);
            hash.Add(cell);
            hash.Add(cell.Size);
        }
        var state = hash.ToHashCode();
        if (state == _lastState)
            return false;
        _lastState = state;
        PlaceCells(_cells);
        return true;
    }

    private static void Fit(Text? text, float maxWidth)
    {
        try
        {
            text?.FitSize(maxWidth);
        }
        catch (Exception error)
        {
            text!.Host.ReportOnce(error, text);
        }
    }

    protected internal override void OnEnabled() => Host.Interface.Layouts.Add(this);

    protected internal override void OnDisabled() => Host.Interface.Layouts.Remove(this);

    protected abstract void PlaceCells(IReadOnlyList<Rectangle> cells);

    /// <summary>
    /// Returns how wide each child with <see cref="Text.FitsWidth"/> may be, or 0 for no limit. Only called if
    /// <see cref="FitsContent"/> is false.
    /// </summary>
    protected virtual float GetMaxTextWidth(List<Rectangle> cells) => 0;

    /// <summary>Adds the derived class's own settings so that the children are arranged again when a setting changes.</summary>
    protected abstract void AddSettings(ref HashCode hash);

    /// <summary>Adapts the area to its content if <see cref="FitsContent"/> is true, and returns the position of the content's top left corner.</summary>
    protected Vector2 Fit(Vector2 content, bool width, bool height)
    {
        var size = Rectangle.Size;
        if (FitsContent)
        {
            var fitting = content + 2 * Padding;
            Rectangle.Size = size = new Vector2(width ? fitting.X : size.X, height ? fitting.Y : size.Y);
        }
        var free = size - 2 * Padding - content;
        var align = Align.Span().Centre;
        return new Vector2(Padding.X + free.X * align.X, -Padding.Y - free.Y * (1 - align.Y));
    }

    /// <summary>Places a child's top left corner at a position relative to the area's top left corner.</summary>
    protected static void PlaceCell(Rectangle cell, Vector2 corner)
    {
        cell.AnchorMin = cell.AnchorMax = Vector2.UnitY;
        cell.Offset = corner + new Vector2(cell.Size.X * cell.Pivot.X, cell.Size.Y * (cell.Pivot.Y - 1));
    }
}
