using System.Numerics;
using System.Text;

namespace Engine.Graphics;

/// <summary>How a text is set.</summary>
/// <param name="Size">The letter size, which is the height of a line of line height 1.</param>
/// <param name="Smallest">The size to which the letters may shrink when there is no room for them.</param>
/// <param name="Wraps">Whether lines break at blanks when they are full.</param>
/// <param name="Rich">Whether spans like &lt;color=#ff8800&gt;…&lt;/color&gt; colour what is between them.</param>
/// <param name="Capitals">Whether all letters are set as capitals.</param>
public readonly record struct TextStyle(Font Font, float Size, float Smallest, float LineHeight = 1, bool Wraps = false, bool Rich = true, bool Capitals = false);

/// <summary>
/// Text layout with line breaking: sets a text into letters and lines. What is too long for its room shrinks as far as it may
/// and then ends in "…".
/// </summary>
public sealed class TextLayout
{
    private const float Step = 0.05f;

    private readonly List<Letter> _letters = [];
    private readonly List<Line> _lines = [];
    private TextStyle _style;

    /// <summary>The letter size after shrinking.</summary>
    public float Size { get; private set; }

    public IReadOnlyList<Line> Lines => _lines;

    /// <summary>Width and height of all lines.</summary>
    public Vector2 Extent { get; private set; }

    public Letter this[int index] => _letters[index];

    /// <summary>Sets a text; a room without width or height is endless in that direction.</summary>
    public void Set(string text, TextStyle style, Vector2 room)
    {
        _style = style;
        Read(text);
        var width = room.X > 0 ? room.X : float.PositiveInfinity;
        Size = style.Size;
        Break(width);
        while (!Fits(room) && Size > style.Smallest + 0.001f)
        {
            // A single line says at once how much smaller it must be.
            Size = Math.Max(style.Smallest, style.Wraps ? Size - style.Size * Step : Size * width / Widest);
            Break(width);
        }
        if (!Fits(room))
            Shorten(room);
        Extent = new Vector2(Widest, _lines.Count * Size * style.LineHeight);
    }

    /// <summary>Where a letter's foot begins, right of the line's start; what comes after the last one begins at the end.</summary>
    public float X(int index) => index < _letters.Count ? _letters[index].X * Size : Extent.X;

    private float Widest
    {
        get
        {
            var widest = 0f;
            foreach (var line in _lines)
                widest = Math.Max(widest, line.Width);
            return widest;
        }
    }

    private bool Fits(Vector2 room) => (room.X <= 0 || Widest <= room.X + 0.01f) && _lines.Count <= Rows(room);

    private int Rows(Vector2 room) => !_style.Wraps || room.Y <= 0 ? int.MaxValue : Math.Max(1, (int)(room.Y / (Size * _style.LineHeight) + 0.1f));

    private void Read(string text)
    {
        _letters.Clear();
        Color? color = null;
        var rearranged = false;
        for (var i = 0; i < text.Length;)
        {
            if (_style.Rich && text[i] == '<' && ReadSpan(text, ref i, ref color))
                continue;
            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out var length);
            i += length;
            if (IsInvisible(rune.Value))
                continue;
            if (_style.Capitals)
                rune = Rune.ToUpperInvariant(rune);
            rearranged |= TextShaper.Concerns(rune.Value);
            _letters.Add(new Letter(rune.Value, _style.Font, 0, color, 0));
        }
        if (rearranged)
            TextShaper.Arrange(_letters, character => Fonts.For(character, _style.Font) != null);
        for (var i = 0; i < _letters.Count; i++)
        {
            var letter = _letters[i];
            if (letter.Character == '\n')
                continue;
            var font = Fonts.For(letter.Character, _style.Font) ?? _style.Font;
            _letters[i] = letter with { Font = font, Glyph = font.Glyph(letter.Character) };
        }
    }

    /// <summary>Whether a character only tells how others are written.</summary>
    private static bool IsInvisible(int character) => character is >= 0x200B and <= 0x200F or >= 0x202A and <= 0x202E or >= 0x2060 and <= 0x2069 or >= 0xFE00 and <= 0xFE0F or 0xFEFF;

    private static bool ReadSpan(string text, ref int at, ref Color? color)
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

    private void Break(float width)
    {
        _lines.Clear();
        var limit = _style.Wraps ? width / Size : float.PositiveInfinity;
        var (first, blank, x) = (0, -1, 0f);
        for (var i = 0; i < _letters.Count; i++)
        {
            var letter = _letters[i];
            if (letter.Character == '\n')
            {
                End(i, i + 1);
                continue;
            }
            if (i > first && _letters[i - 1].Font == letter.Font)
                x += letter.Font.Kerning(_letters[i - 1].Glyph, letter.Glyph);
            _letters[i] = letter with { X = x };
            if (letter.Character == ' ')
                blank = i;
            x += letter.Width;
            if (x <= limit || letter.Character == ' ' || i == first)
                continue;
            if (blank > first)
            {
                i = blank;
                End(blank, blank + 1);
            }
            else
            {
                End(i, i);
                i--;
            }
        }
        End(_letters.Count, _letters.Count);

        void End(int end, int next)
        {
            _lines.Add(new Line(first, end, (end > first ? _letters[end - 1].X + _letters[end - 1].Width : 0) * Size));
            (first, blank, x) = (next, -1, 0);
        }
    }

    private void Shorten(Vector2 room)
    {
        var rows = Math.Min(Rows(room), _lines.Count);
        _lines.RemoveRange(rows, _lines.Count - rows);
        var (first, end, _) = _lines[^1];
        _letters.RemoveRange(end, _letters.Count - end);
        var dots = _style.Font.Glyph('…');
        var width = _style.Font.Advance(dots);
        while (end > first && (_letters[end - 1].Character == ' ' || (_letters[end - 1].X + _letters[end - 1].Width + width) * Size > room.X))
            _letters.RemoveAt(--end);
        var x = end > first ? _letters[end - 1].X + _letters[end - 1].Width : 0;
        _letters.Add(new Letter('…', _style.Font, dots, end > first ? _letters[end - 1].Color : null, x));
        _lines[^1] = new Line(first, end + 1, (x + width) * Size);
    }

    /// <param name="X">Where it begins in its line, in parts of the letter size.</param>
    public readonly record struct Letter(int Character, Font Font, ushort Glyph, Color? Color, float X)
    {
        internal float Width => Font.Advance(Glyph);
    }

    /// <summary>The letters from <paramref name="First"/> up to but not including <paramref name="End"/>.</summary>
    public readonly record struct Line(int First, int End, float Width);
}
