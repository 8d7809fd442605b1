using System.Numerics;
using System.Runtime.InteropServices;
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
/// and then ends in "…". Numbers never do, as what was left would be another number, and they stay in one line.
/// </summary>
public sealed class TextLayout
{
    private const float Step = 0.05f;

    // To which numbers shrink that stand alone.
    private const float SmallestNumber = 0.35f;

    private readonly List<Letter> _letters = [];
    private readonly List<Line> _lines = [];
    private TextStyle _style;
    private int _level;
    private bool _breaksWord;

    /// <summary>The letter size after shrinking.</summary>
    public float Size { get; private set; }

    public IReadOnlyList<Line> Lines => _lines;

    /// <summary>Width and height of all lines.</summary>
    public Vector2 Extent { get; private set; }

    /// <summary>Whether the text begins on the right, as Hebrew and Arabic do.</summary>
    public bool RunsLeft => _level == 1;

    public Letter this[int index] => _letters[index];

    /// <summary>Sets a text; a room without width or height is endless in that direction.</summary>
    public void Set(string text, TextStyle style, Vector2 room)
    {
        _style = style;
        Read(text);
        var width = room.X > 0 ? room.X : float.PositiveInfinity;
        var smallest = IsNumber() ? Math.Min(style.Smallest, style.Size * SmallestNumber) : style.Smallest;
        Shrink(keepsWords: true);
        // Some words are longer than any line.
        if (_breaksWord)
            Shrink(keepsWords: false);
        if (!Fits(room))
            Shorten(room);
        Arrange();
        Extent = new Vector2(Widest, _lines.Count * Size * style.LineHeight);

        void Shrink(bool keepsWords)
        {
            Size = style.Size;
            Break(width);
            while ((!Fits(room) || (keepsWords && _breaksWord)) && Size > smallest + 0.001f)
            {
                // A single line says at once how much smaller it must be.
                Size = Math.Max(smallest, style.Wraps ? Size - style.Size * Step : Size * width / Widest);
                Break(width);
            }
        }
    }

    /// <summary>Where the caret stands in a single line before a character of the text: behind the one that is read before it.</summary>
    public float X(int place)
    {
        var (last, x) = (-1, _level * Extent.X);
        foreach (var letter in _letters)
        {
            if (letter.Place >= place || letter.Place < last)
                continue;
            (last, x) = (letter.Place, (letter.X + (letter.Level == 1 ? 0 : letter.Width)) * Size);
        }
        return x;
    }

    /// <summary>The width of the letters that show a part of the text.</summary>
    public float Measure(Range part)
    {
        var width = 0f;
        foreach (var letter in _letters)
        {
            if (letter.Place >= part.Start.Value && letter.Place < part.End.Value)
                width += letter.Width * Size;
        }
        return width;
    }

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

    /// <summary>Whether a tag that colours letters begins or ends at a place in a text.</summary>
    internal static bool IsSpan(string text, int at)
    {
        Color? color = null;
        return ReadSpan(text, ref at, ref color);
    }

    private bool Fits(Vector2 room) => (room.X <= 0 || Widest <= room.X + 0.01f) && _lines.Count <= Rows(room);

    private int Rows(Vector2 room) => !_style.Wraps || room.Y <= 0 ? int.MaxValue : Math.Max(1, (int)(room.Y / (Size * _style.LineHeight) + 0.1f));

    private void Read(string text)
    {
        _letters.Clear();
        var shaper = TextShaper.Begin();
        Color? color = null;
        for (var i = 0; i < text.Length;)
        {
            if (_style.Rich && text[i] == '<' && ReadSpan(text, ref i, ref color))
                continue;
            Rune.DecodeFromUtf16(text.AsSpan(i), out var rune, out var length);
            shaper.Add((_style.Capitals ? Rune.ToUpperInvariant(rune) : rune).Value, color, i);
            i += length;
        }
        _level = shaper.Shape(_style.Font, _letters);
    }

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
        _breaksWord = false;
        var limit = _style.Wraps ? width / Size : float.PositiveInfinity;
        // The last blanks of the line: between words, and in a number.
        var (first, blank, inner, x) = (0, -1, -1, 0f);
        for (var i = 0; i < _letters.Count; i++)
        {
            var letter = _letters[i];
            if (letter.Character == '\n')
            {
                End(i, i + 1);
                continue;
            }
            if (letter.Character == ' ' && IsInNumber(i))
                inner = i;
            else if (letter.Character == ' ')
                blank = i;
            x += letter.Width;
            if (x <= limit || letter.Character == ' ' || i == first || IsPart(i))
                continue;
            if (blank > first)
            {
                i = blank;
                End(blank, blank + 1);
            }
            else if (inner > first)
            {
                _breaksWord = true;
                i = inner;
                End(inner, inner + 1);
            }
            else
            {
                _breaksWord |= !IsWordless(letter.Character) && !IsWordless(_letters[i - 1].Character);
                End(i, i);
                i--;
            }
        }
        End(_letters.Count, _letters.Count);

        void End(int end, int next)
        {
            _lines.Add(new Line(first, end, Width(first, end) * Size));
            (first, blank, inner, x) = (next, -1, -1, 0);
        }
    }

    /// <summary>Whether a blank belongs to a number, as in "12 345", or leads to it, as in "XP: 17".</summary>
    private bool IsInNumber(int blank) => blank > 0 && blank + 1 < _letters.Count && IsDigit(_letters[blank + 1].Character) && (IsDigit(_letters[blank - 1].Character) || _letters[blank - 1].Character == ':');

    /// <summary>Whether the text is nothing but a number, such as "+12 345", or several, such as "17/20".</summary>
    private bool IsNumber()
    {
        var digits = 0;
        foreach (var letter in _letters)
        {
            if (IsDigit(letter.Character))
                digits++;
            else if (letter.Character > char.MaxValue || char.IsLetter((char)letter.Character))
                return false;
        }
        return digits > 0;
    }

    private static bool IsDigit(int character) => character is >= '0' and <= '9';

    /// <summary>Whether a letter is of a script without blanks between its words, such as Thai or Chinese: lines break anywhere in it.</summary>
    private static bool IsWordless(int character) => character is (>= 0x0E00 and < 0x10A0) or (>= 0x1780 and < 0x1800) or >= 0x2E80;

    /// <summary>Whether a glyph shows the same letter as the one before it.</summary>
    private bool IsPart(int index) => index > 0 && index < _letters.Count && _letters[index].Place == _letters[index - 1].Place;

    private float Width(int first, int end)
    {
        var width = 0f;
        for (var i = first; i < end; i++)
            width += _letters[i].Width;
        return width;
    }

    private void Shorten(Vector2 room)
    {
        var rows = Math.Min(Rows(room), _lines.Count);
        _lines.RemoveRange(rows, _lines.Count - rows);
        var (first, end, _) = _lines[^1];
        var dots = _style.Font.Glyph('…');
        var width = Width(first, end) + _style.Font.Advance(dots);
        while (end > first && (_letters[end - 1].Character == ' ' || IsPart(end) || width * Size > room.X))
            width -= _letters[--end].Width;
        _letters.RemoveRange(end, _letters.Count - end);
        _letters.Add(new Letter('…', int.MaxValue, _style.Font, dots, end > first ? _letters[end - 1].Color : null, _level, _style.Font.Advance(dots)));
        _lines[^1] = new Line(first, end + 1, width * Size);
    }

    /// <summary>Puts the letters of each line side by side, as they are seen.</summary>
    private void Arrange()
    {
        foreach (var line in _lines)
        {
            var letters = CollectionsMarshal.AsSpan(_letters)[line.First..line.End];
            BidirectionalText.Arrange(letters);
            var x = 0f;
            foreach (ref var letter in letters)
            {
                letter = letter with { X = x };
                x += letter.Width;
            }
        }
    }

    /// <summary>A glyph in its line; all lengths are parts of the letter size.</summary>
    /// <param name="Character">The character that it shows, or the first of several.</param>
    /// <param name="Place">Where that stands in the text.</param>
    /// <param name="Level">1 when it is written from right to left.</param>
    public readonly record struct Letter(int Character, int Place, Font Font, ushort Glyph, Color? Color, int Level, float Width)
    {
        /// <summary>Where it begins in its line.</summary>
        public float X { get; init; }

        /// <summary>How far it stands from there, as accents do.</summary>
        public Vector2 Offset { get; init; }
    }

    /// <summary>The letters from <paramref name="First"/> up to but not including <paramref name="End"/>.</summary>
    public readonly record struct Line(int First, int End, float Width);
}
