using System.Numerics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>Automatic layout: places the shown children of its object by a rule, whenever they or the room for them change.</summary>
public abstract class Layout : Element
{
    private readonly List<Rectangle> _cells = [];
    private int _lastState;

    /// <summary>The room between two neighbours.</summary>
    public Vector2 Spacing { get; set; }

    /// <summary>The room left free at the area's edges.</summary>
    public Vector2 Padding { get; set; }

    /// <summary>Whether the area grows and shrinks with what lies in it.</summary>
    public bool FitsContent { get; set; }

    /// <summary>Where in the area the children lie when there is room left.</summary>
    public Anchor Align { get; set; } = Anchor.TopLeft;

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        Rectangle.Layout = this;
    }

    internal override void Detach() => Rectangle.Layout = null;

    /// <summary>Places the children if anything has changed; they may be moved about in between.</summary>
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

    /// <summary>The width up to which each text that fits its width may grow in an area that does not grow with it; 0 for any. Asked in every frame.</summary>
    protected virtual float GetMaxTextWidth(List<Rectangle> cells) => 0;

    /// <summary>Adds what the rule depends on.</summary>
    protected abstract void AddSettings(ref HashCode hash);

    /// <summary>Gives the area the size for its content, if it shall fit, and answers where the content's top left lies.</summary>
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

    /// <summary>Puts a child's top left at a point counted from that of the area.</summary>
    protected static void PlaceCell(Rectangle cell, Vector2 corner)
    {
        cell.AnchorMin = cell.AnchorMax = Vector2.UnitY;
        cell.Offset = corner + new Vector2(cell.Size.X * cell.Pivot.X, cell.Size.Y * (cell.Pivot.Y - 1));
    }
}
