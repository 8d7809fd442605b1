using System.Numerics;
using Engine.Graphics;

namespace Engine.Interface;

/// <summary>Shows text. If it does not fit in the area, it is shrunk first and then truncated.</summary>
public sealed class Text : Graphic
{
    /// <summary>The minimum font size in pixels at which text on the screen is legible.</summary>
    private const float MinLegiblePixels = 14;

    /// <summary>
    /// The maximum font size of enlarged text, as a multiple of the height of its area. At this size, capitals still fit in the area.
    /// </summary>
    private const float Overlap = 1.2f;

    private readonly TextLayout _layout = new();
    private bool _isMarkup;
    private string? _layoutText;
    private TextStyle _layoutStyle;
    private Vector2 _layoutSize;
    private float _availableWidth;

    public Text() => ReceivesHits = false;

    /// <summary>The text to show. Tags in it are not interpreted.</summary>
    public string Content
    {
        get;
        set => (field, _isMarkup) = (value, false);
    } = "";

    /// <summary>
    /// Sets text in which tags like &lt;color=#ff8800&gt;…&lt;/color&gt; change the colour. It must not contain anything that players
    /// have typed.
    /// </summary>
    public string Markup
    {
        set => (Content, _isMarkup) = (value, true);
    }

    /// <summary>The font size in interface units. In small windows, text that would be illegible is shown larger.</summary>
    public float Size { get; set; } = 26;

    public FontWeight Weight { get; set; }

    /// <summary>The position of the text in the area.</summary>
    public Anchor Align { get; set; } = Anchor.Center;

    /// <summary>Whether long lines are wrapped.</summary>
    public bool Wraps { get; set; }

    public float LineHeight { get; set; } = 1;

    /// <summary>Whether all letters are shown as capitals.</summary>
    public bool Capitals { get; set; }

    /// <summary>The fraction of its size to which text can shrink if there is not enough space. Numbers can shrink further.</summary>
    public float Shrinks { get; set; } = 0.75f;

    /// <summary>The width of the outline around letters, or 0 for none.</summary>
    public float Outline { get; set; }

    /// <summary>How much further the outline extends at the bottom.</summary>
    public float Drop { get; set; }

    public Color OutlineColor { get; set; } = Color.Parse("#2B1D1A");

    /// <summary>Whether the parent's <see cref="Layout"/> adapts the width of the area to the text.</summary>
    public bool FitsWidth { get; set; }

    /// <summary>The maximum width if <see cref="FitsWidth"/> is true, or 0 if only the parent's <see cref="Layout"/> limits it.</summary>
    public float MaxWidth { get; set; }

    /// <summary>Whether the parent's <see cref="Layout"/> adapts the height of the area to the lines.</summary>
    public bool FitsHeight { get; set; }

    /// <summary>The size of the text itself.</summary>
    public Vector2 Extent => UpdateLayout(Rectangle.Size).Extent;

    /// <summary>Lays out the text in advance. Otherwise, scrolling would stutter when the text comes into view.</summary>
    protected internal override void OnStarted() => UpdateLayout(Rectangle.Size);

    /// <summary>Adapts the area to the text if <see cref="FitsWidth"/> or <see cref="FitsHeight"/> is true.</summary>
    /// <param name="maxWidth">The width available in the parent's <see cref="Layout"/>, or 0 for no limit.</param>
    internal void FitSize(float maxWidth)
    {
        if (!FitsWidth && !FitsHeight)
            return;
        _availableWidth = maxWidth;
        var (size, extent) = (Rectangle.Size, Extent);
        Rectangle.Size = new Vector2(FitsWidth ? MathF.Ceiling(extent.X) : size.X, FitsHeight ? MathF.Ceiling(extent.Y) : size.Y);
    }

    /// <summary>Returns the layout of the text in an area of the given size.</summary>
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
                // In the world, the camera determines the size of text.
                if (current.Rectangle is not { } area)
                    return 0;
                scale *= area.Magnification;
            }
            // Text on a bar or button must not be taller than its background.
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
        var outline = new TextOutline(OutlineColor.WithAlpha(OutlineColor.A * Color.A), Outline * shrunk, Drop * shrunk);
        TextPainter.Draw(pen, layout, _layoutStyle, area, Align.Span().Centre, Color, outline);
    }
}
