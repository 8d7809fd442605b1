using System.Globalization;
using System.Numerics;
using System.Runtime.InteropServices;
using HarfBuzzSharp;
using Buffer = HarfBuzzSharp.Buffer;

namespace Engine.Graphics;

/// <summary>
/// Text shaping: converts text to glyphs. HarfBuzz handles letters whose shape depends on their neighbours, but needs runs with a
/// single font, script and direction.
/// </summary>
internal sealed class TextShaper
{
    [ThreadStatic]
    private static TextShaper? _current;

    private readonly Buffer _buffer = new() { Flags = BufferFlags.RemoveDefaultIgnorables };
    private readonly List<int> _text = [];
    private readonly List<int> _levels = [];
    private readonly List<(Color? Color, int Place)> _origins = [];

    /// <summary>Returns the current thread's shaper, ready for new text.</summary>
    public static TextShaper Begin()
    {
        _current ??= new TextShaper();
        _current._text.Clear();
        _current._origins.Clear();
        return _current;
    }

    /// <summary>Whether a character belongs to the letter before it, like an accent.</summary>
    public static bool IsMark(int character) => CharUnicodeInfo.GetUnicodeCategory(character)
        is UnicodeCategory.NonSpacingMark or UnicodeCategory.SpacingCombiningMark or UnicodeCategory.EnclosingMark or UnicodeCategory.Format;

    /// <param name="index">The character's position in the text.</param>
    public void Add(int character, Color? color, int index)
    {
        // Unicode composition: fonts have a glyph for "é", but not always a separate one for the accent.
        if (_text.Count > 0 && UnicodeFunctions.Default.TryCompose(_text[^1], character, out var composed))
        {
            _text[^1] = composed;
            return;
        }
        _text.Add(character);
        _origins.Add((color, index));
    }

    /// <summary>Finds the glyphs for all characters that were added.</summary>
    /// <param name="font">The preferred font. Characters that it lacks are shown in another one.</param>
    /// <param name="result">Receives the glyphs in reading order.</param>
    /// <returns>The embedding level of the whole text.</returns>
    public int Shape(Font font, List<TextLayout.PositionedGlyph> result)
    {
        CollectionsMarshal.SetCount(_levels, _text.Count);
        var text = CollectionsMarshal.AsSpan(_text);
        var baseLevel = BidirectionalText.FindLevels(text, CollectionsMarshal.AsSpan(_levels));
        var (run, start) = (default(Run), 0);
        for (int at = 0, next; at < text.Length; at = next)
        {
            for (next = at + 1; next < text.Length && IsMark(text[next]);)
                next++;
            // Characters that all scripts share, such as spaces, join the run beside them.
            var script = FindScript(text[at]) ?? run.Script;
            run = run with { Script = run.Script ?? script };
            var following = new Run(Fonts.FindForAll(text[at..next], font), _levels[at], script);
            if (following == run)
                continue;
            Shape(run, start, at, result);
            (run, start) = (following, at);
        }
        Shape(run, start, text.Length, result);
        return baseLevel;
    }

    private void Shape(Run run, int start, int end, List<TextLayout.PositionedGlyph> result)
    {
        if (start == end)
            return;
        _buffer.ClearContents();
        _buffer.AddCodepoints(CollectionsMarshal.AsSpan(_text), start, end - start);
        _buffer.Direction = run.Level == 1 ? Direction.RightToLeft : Direction.LeftToRight;
        _buffer.Script = run.Script ?? Script.Common;
        run.Font.Shape(_buffer);
        // Glyphs must be in reading order because lines are broken in this order.
        if (run.Level == 1)
            _buffer.Reverse();
        var glyphs = _buffer.GetGlyphInfoSpan();
        var positions = _buffer.GetGlyphPositionSpan();
        for (var i = 0; i < glyphs.Length; i++)
        {
            var (glyph, position, first) = (glyphs[i], positions[i], (int)glyphs[i].Cluster);
            var (color, index) = _origins[first];
            var advance = position.XAdvance * run.Font.UnitSize;
            result.Add(new TextLayout.PositionedGlyph(_text[first], index, run.Font, (ushort)glyph.Codepoint, color, run.Level, advance)
            {
                Offset = new Vector2(position.XOffset, position.YOffset) * run.Font.UnitSize,
            });
        }
    }

    private static Script? FindScript(int character)
    {
        var script = UnicodeFunctions.Default.GetScript(character);
        return script == Script.Common || script == Script.Inherited || script == Script.Unknown ? null : script;
    }

    private readonly record struct Run(Font Font, int Level, Script? Script);
}
