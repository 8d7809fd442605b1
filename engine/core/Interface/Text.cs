using System.Numerics;
using Engine.Graphics;

namespace Engine.Interface;

/// <summary>Shows text in its area.</summary>
public sealed class Text : Graphic
{
    /// <summary>The pixels that letters on the screen must have at least to be read.</summary>
    private const float MinLegiblePixels = 14;

    /// <summary>How much larger than their area's height they may become for that: capitals still lie in it, and leave the text above alone.</summary>
    private const float Overlap = 1.2f;

    private readonly TextLayout _layout = new();
    private bool _isMarkup;
    private string? _layoutText;
    private TextStyle _layoutStyle;
    private Vector2 _layoutSize;
    private float _availableWidth;

    public Text() => ReceivesHits = false;

    /// <summary>What is shown, letter by letter as it stands.</summary>
    public string Content
    {
        get;
        set => (field, _isMarkup) = (value, false);
    } = "";

    /// <summary>Sets a text in which spans like &lt;color=#ff8800&gt;…&lt;/color&gt; colour what is between them. What players have typed has no place in it.</summary>
    public string Markup
    {
        set => (Content, _isMarkup) = (value, true);
    }

    /// <summary>The letter size in units of the interface. In small windows letters are larger than that where nobody could read them.</summary>
    public float Size { get; set; } = 26;

    public FontWeight Weight { get; set; }

    /// <summary>Where in the area the text lies.</summary>
    public Anchor Align { get; set; } = Anchor.Center;

    /// <summary>Whether lines break when they are full.</summary>
    public bool Wraps { get; set; }

    public float LineHeight { get; set; } = 1;

    /// <summary>Whether all letters are shown as capitals.</summary>
    public bool Capitals { get; set; }

    /// <summary>The share of their size to which letters may shrink where there is too little room.</summary>
    public float Shrinks { get; set; } = 0.75f;

    /// <summary>The width of the line around the letters; 0 for none.</summary>
    public float Outline { get; set; }

    /// <summary>How far the outline is drawn out downwards.</summary>
    public float Drop { get; set; }

    public Color OutlineColor { get; set; } = Color.Parse("#2B1D1A");

    /// <summary>Whether a layout around the text gives it the width that it needs.</summary>
    public bool FitsWidth { get; set; }

    /// <summary>The width up to which it gets what it needs; what is longer shrinks. 0 for any.</summary>
    public float MaxWidth { get; set; }

    /// <summary>Whether a layout around the text gives it the height that its lines need.</summary>
    public bool FitsHeight { get; set; }

    /// <summary>The size that the text takes up.</summary>
    public Vector2 Extent => UpdateLayout(Rectangle.Size).Extent;

    /// <summary>Sets the text before it is seen, so that a list that scrolls has nothing left to do.</summary>
    protected internal override void OnStarted() => UpdateLayout(Rectangle.Size);

    /// <summary>Gives the area the size that the text needs.</summary>
    /// <param name="maxWidth">The width that the layout around it has for it; 0 for any.</param>
    internal void FitSize(float maxWidth)
    {
        if (!FitsWidth && !FitsHeight)
            return;
        _availableWidth = maxWidth;
        var (size, extent) = (Rectangle.Size, Extent);
        Rectangle.Size = new Vector2(FitsWidth ? MathF.Ceiling(extent.X) : size.X, FitsHeight ? MathF.Ceiling(extent.Y) : size.Y);
    }

    /// <summary>The letters as they are set in an area of a size.</summary>
    internal TextLayout UpdateLayout(Vector2 maxSize)
    {
        maxSize = new Vector2(FitsWidth ? MaxLineWidth : maxSize.X, FitsHeight ? 0 : maxSize.Y);
        var style = Style;
        if (Content != _layoutText || style != _layoutStyle || maxSize != _layoutSize)
        {
            (_layoutText, _layoutStyle, _layoutSize) = (Content, style, maxSize);
            _layout.Update(Content, style, maxSize);
        }
        return _layout;
    }

    internal TextStyle Style => new(Fonts.Of(Weight), Math.Max(Size, MinLegibleSize), Size * Shrinks, LineHeight, Wraps, _isMarkup, Capitals);

    private float MaxLineWidth => MaxWidth == 0 || (_availableWidth > 0 && _availableWidth < MaxWidth) ? _availableWidth : MaxWidth;

    private float MinLegibleSize
    {
        get
        {
            var scale = Host.Display.Scale;
            if (Size * scale >= MinLegiblePixels)
                return 0;
            for (var current = Object; current != null; current = current.Parent)
            {
                // What stands in the world is as large as the camera wants it.
                if (current.Rectangle is not { } area)
                    return 0;
                scale *= area.Magnification;
            }
            // An area that takes its height from a bar or a button has an edge to be seen, over which nothing may run.
            var hasBackground = Rectangle.AnchorMin.Y < Rectangle.AnchorMax.Y;
            var tallest = Wraps || FitsHeight ? 0 : Rectangle.Size.Y * (hasBackground ? 1 : Overlap);
            return tallest > 0 ? Math.Min(MinLegiblePixels / scale, tallest) : MinLegiblePixels / scale;
        }
    }

    internal override void Draw(in Pen pen)
    {
        if (Content.Length == 0)
            return;
        var area = Rectangle.Area;
        var layout = UpdateLayout(area.Size);
        var shrunk = Math.Min(layout.Size / Size, 1);
        TextPainter.Draw(pen, layout, _layoutStyle, area, Align.Span().Centre, Color, new TextOutline(OutlineColor.WithAlpha(OutlineColor.A * Color.A), Outline * shrunk, Drop * shrunk));
    }
}
