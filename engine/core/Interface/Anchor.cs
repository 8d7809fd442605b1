using System.Numerics;

namespace Engine.Interface;

/// <summary>The point of an area to which an element is attached. With the Stretch anchors, the element is resized together with the area.</summary>
public enum Anchor
{
    Center,
    TopLeft,
    Top,
    TopRight,
    Left,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
    StretchTop,
    StretchMiddle,
    StretchBottom,
    StretchLeft,
    StretchCenter,
    StretchRight,
    Stretch,
}

public static class AnchorExtensions
{
    /// <summary>Returns the part of the area that an anchor spans, as fractions from the bottom left.</summary>
    public static Box Span(this Anchor anchor)
    {
        var (left, right) = anchor switch
        {
            Anchor.TopLeft or Anchor.Left or Anchor.BottomLeft or Anchor.StretchLeft => (0f, 0f),
            Anchor.TopRight or Anchor.Right or Anchor.BottomRight or Anchor.StretchRight => (1f, 1f),
            Anchor.StretchTop or Anchor.StretchMiddle or Anchor.StretchBottom or Anchor.Stretch => (0f, 1f),
            _ => (0.5f, 0.5f),
        };
        var (bottom, top) = anchor switch
        {
            Anchor.BottomLeft or Anchor.Bottom or Anchor.BottomRight or Anchor.StretchBottom => (0f, 0f),
            Anchor.TopLeft or Anchor.Top or Anchor.TopRight or Anchor.StretchTop => (1f, 1f),
            Anchor.StretchLeft or Anchor.StretchCenter or Anchor.StretchRight or Anchor.Stretch => (0f, 1f),
            _ => (0.5f, 0.5f),
        };
        return new Box(new Vector2(left, bottom), new Vector2(right, top));
    }
}
