using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;

namespace Engine.Graphics;

/// <summary>How text is laid out.</summary>
/// <param name="MinSize">The font size to which the text can shrink if there is not enough space.</param>
/// <param name="LineHeight">The height of a line as a multiple of the font size.</param>
/// <param name="Wraps">Whether long lines are wrapped, at spaces if possible.</param>
/// <param name="IsMarkup">Whether tags like &lt;color=#ff8800&gt;…&lt;/color&gt; change the colour of the text between them.</param>
/// <param name="Capitals">Whether all letters are shown as capitals.</param>
public readonly record struct TextStyle(
    Font Font, float Size, float MinSize, float LineHeight = 1, bool Wraps = false, bool IsMarkup = true, bool Capitals = false);

/// <summary>
/// Lays out text in lines. Text that does not fit is shrunk first and then truncated with "…". Text that is only a number can shrink
/// further, because a truncated number looks like a different one. If possible, lines do not break inside a number such as "12 345".
/// </summary>
public sealed class TextLayout
{
    private const float ShrinkStep = 0.05f;

    // The minimum size of text that is only a number, as a fraction of its normal size.
    private const float MinNumberScale = 0.35f;

    private readonly List<PositionedGlyph> _glyphs = [];
    private readonly List<Line> _lines = [];
    private TextStyle _style;
    private int _baseLevel;
    private bool _breaksWord;

    /// <summary>The font size after shrinking.</summary>
    public float Size { get; private set; }

    public IReadOnlyList<Line> Lines => _lines;

    /// <summary>The width and height of all lines together.</summary>
    public Vector2 Extent { get; private set; }

    /// <summary>Whether the text begins on the right, like Hebrew and Arabic.</summary>
    public bool IsRightToLeft => _baseLevel == 1;

    public PositionedGlyph this[int index] => _glyphs[index];

    /// <summary>Lays out text. A maximum width or height of 0 means that there is no limit.</summary>
    public void Update(string text, TextStyle style, Vector2 maxSize)
    {
        _style = style;
        Read(text);
        var width = maxSize.X > 0 ? maxSize.X : float.PositiveInfinity;
        var smallest = IsNumber() ? Math.Min(style.MinSize, style.Size * MinNumberScale) : style.MinSize;
        Shrink(keepsWords: true);
        // If a word is too long for a line even at the smallest size, it is broken. The text may then fit at a larger size.
        if (_breaksWord)
            Shrink(keepsWords: false);
        if (!Fits(maxSize))
            Truncate(maxSize);
        PositionGlyphs();
        Extent = new Vector2(WidestLine, _lines.Count * Size * style.LineHeight);

        void Shrink(bool keepsWords)
        {
            Size = style.Size;
            BreakLines(width);
            while ((!Fits(maxSize) || (keepsWords && _breaksWord)) && Size > smallest + 0.001f)
            {
                // Without wrapping, the required size can be calculated directly.
                Size = Math.Max(smallest, style.Wraps ? Size - style.Size * ShrinkStep : Size * width / WidestLine);
                BreakLines(width);
            }
        }
    }

    /// <summary>Returns the x coordinate of the caret before a character. The text must have a single line.</summary>
    public float GetCaretX(int index)
    {
        var (last, x) = (-1, _baseLevel * Extent.X);
        foreach (var glyph in _glyphs)
        {
            if (glyph.TextIndex >= index || glyph.TextIndex < last)
                continue;
            (last, x) = (glyph.TextIndex, (glyph.X + (glyph.Level == 1 ? 0 : glyph.Width)) * Size);
        }
        return x;
    }

    /// <summary>Returns the total width of the glyphs for a part of the text.</summary>
    public float Measure(Range part)
    {
        var width = 0f;
        foreach (var glyph in _glyphs)
        {
            if (glyph.TextIndex >= part.Start.Value && glyph.TextIndex < part.End.Value)
                width += glyph.Width * Size;
        }
        return width;
    }

    private float WidestLine
    {
        get
        {
            var widest = 0f;
            foreach (var line in _lines)
                widest = Math.Max(widest, line.Width);
            return widest;
        }
    }

    /// <summary>Whether there is a valid colour tag at the given position.</summary>
    internal static bool IsColorTag(string text, int at)
    {
        Color? color = null;
        return ReadColorTag(text, ref at, ref color);
    }

    private bool Fits(Vector2 maxSize) => (maxSize.X <= 0 || WidestLine <= maxSize.X + 0.01f) && _lines.Count <= CountRows(maxSize);

    private int CountRows(Vector2 maxSize) => !_style.Wraps || maxSize.Y <= 0
        ? int.MaxValue
        : Math.Max(1, (int)(maxSize.Y / (Size * _style.LineHeight) + 0.1f));

    private void Read(string text)
    {
        _glyphs.Clear();
        var shaper = TextShaper.Begin();
        Color? color = null;
        for (var i = 0; i < text.Length;)
        {
            if (_style.IsMarkup && text[i] == '<' && ReadColorTag(text, ref i, ref color))
                continue;
            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out var length);
            shaper.Add((_style.Capitals ? Rune.ToUpperInvariant(rune) : rune).Value, color, i);
            i += length;
        }
        _baseLevel = shaper.Shape(_style.Font, _glyphs);
    }

    private static bool ReadColorTag(string text, ref int at, ref Color? color)
    {
        var rest = text.AsSpan(at);
        if (rest.StartsWith("</color>", StringComparison.Ordinal))
        {
            color = null;
            at += "</color>".Length;
            return true;
        }
        var end = rest.IndexOf('>');
        if (end < 0 || !rest.StartsWith("<color=", StringComparison.Ordinal) || !Color.TryParse(rest["<color=".Length..end], out var found))
            return false;
        color = found;
        at += end + 1;
        return true;
    }

    private void BreakLines(float width)
    {
        _lines.Clear();
        _breaksWord = false;
        var limit = _style.Wraps ? width / Size : float.PositiveInfinity;
        // Remembers the line's last space between words and its last space inside a number, or -1.
        var (first, space, numberSpace, x) = (0, -1, -1, 0f);
        for (var i = 0; i < _glyphs.Count; i++)
        {
            var glyph = _glyphs[i];
            if (glyph.Character == '\n')
            {
                EndLine(i, i + 1);
                continue;
            }
            if (glyph.Character == ' ' && IsInNumber(i))
                numberSpace = i;
            else if (glyph.Character == ' ')
                space = i;
            x += glyph.Width;
            if (x <= limit || glyph.Character == ' ' || i == first || IsSameCharacter(i))
                continue;
            if (space > first)
            {
                i = space;
                EndLine(space, space + 1);
            }
            else if (numberSpace > first)
            {
                _breaksWord = true;
                i = numberSpace;
                EndLine(numberSpace, numberSpace + 1);
            }
            else
            {
                _breaksWord |= !CanBreakAnywhere(glyph.Character) && !CanBreakAnywhere(_glyphs[i - 1].Character);
                EndLine(i, i);
                i--;
            }
        }
        EndLine(_glyphs.Count, _glyphs.Count);

        void EndLine(int end, int next)
        {
            _lines.Add(new Line(first, end, GetWidth(first, end) * Size));
            (first, space, numberSpace, x) = (next, -1, -1, 0);
        }
    }

    /// <summary>Whether a space is part of a number, as in "12 345", or comes between a colon and a number, as in "XP: 17".</summary>
    private bool IsInNumber(int space) =>
        space > 0 && space + 1 < _glyphs.Count && IsDigit(_glyphs[space + 1].Character)
        && (IsDigit(_glyphs[space - 1].Character) || _glyphs[space - 1].Character == ':');

    /// <summary>Whether the text is only a number, such as "+12 345", or several numbers, such as "17/20".</summary>
    private bool IsNumber()
    {
        var digits = 0;
        foreach (var glyph in _glyphs)
        {
            if (IsDigit(glyph.Character))
                digits++;
            else if (glyph.Character > char.MaxValue || char.IsLetter((char)glyph.Character))
                return false;
        }
        return digits > 0;
    }

    private static bool IsDigit(int character) => character is >= '0' and <= '9';

    /// <summary>Whether lines can break next to the character, as in Thai or Chinese, which have no spaces between words.</summary>
    private static bool CanBreakAnywhere(int character) => character is (>= 0x0E00 and < 0x10A0) or (>= 0x1780 and < 0x1800) or >= 0x2E80;

    /// <summary>Whether a glyph belongs to the same character as the glyph before it.</summary>
    private bool IsSameCharacter(int index) => index > 0 && index < _glyphs.Count && _glyphs[index].TextIndex == _glyphs[index - 1].TextIndex;

    private float GetWidth(int first, int end)
    {
        var width = 0f;
        for (var i = first; i < end; i++)
            width += _glyphs[i].Width;
        return width;
    }

    private void Truncate(Vector2 maxSize)
    {
        var rows = Math.Min(CountRows(maxSize), _lines.Count);
        _lines.RemoveRange(rows, _lines.Count - rows);
        var (first, end, _) = _lines[^1];
        var ellipsis = _style.Font.GetGlyph('…');
        var width = GetWidth(first, end) + _style.Font.GetAdvance(ellipsis);
        while (end > first && (_glyphs[end - 1].Character == ' ' || IsSameCharacter(end) || width * Size > maxSize.X))
            width -= _glyphs[--end].Width;
        _glyphs.RemoveRange(end, _glyphs.Count - end);
        var color = end > first ? _glyphs[end - 1].Color : null;
        _glyphs.Add(new PositionedGlyph('…', int.MaxValue, _style.Font, ellipsis, color, _baseLevel, _style.Font.GetAdvance(ellipsis)));
        _lines[^1] = new Line(first, end + 1, width * Size);
    }

    /// <summary>Places the glyphs of each line side by side in display order.</summary>
    private void PositionGlyphs()
    {
        foreach (var line in _lines)
        {
            var glyphs = CollectionsMarshal.AsSpan(_glyphs)[line.First..line.End];
            BidirectionalText.Reorder(glyphs);
            var x = 0f;
            foreach (ref var glyph in glyphs)
            {
                glyph = glyph with { X = x };
                x += glyph.Width;
            }
        }
    }

    /// <summary>A glyph with its position in a line. All lengths are fractions of the font size.</summary>
    /// <param name="Character">The character that the glyph shows, or the first of several.</param>
    /// <param name="TextIndex">The character's position in the text.</param>
    /// <param name="Level">The embedding level. Text of level 1 is written from right to left.</param>
    public readonly record struct PositionedGlyph(int Character, int TextIndex, Font Font, ushort Glyph, Color? Color, int Level, float Width)
    {
        /// <summary>The distance from the left end of the line.</summary>
        public float X { get; init; }

        /// <summary>An additional offset, for example for accents.</summary>
        public Vector2 Offset { get; init; }
    }

    /// <summary>A line with the glyphs from <paramref name="First"/> up to but not including <paramref name="End"/>.</summary>
    public readonly record struct Line(int First, int End, float Width);
}
