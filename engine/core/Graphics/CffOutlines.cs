/*
 * Draws the glyphs of a font's CFF table as contours. The constructor walks the table once and
 * keeps only where things lie: the glyph programs, the global subroutines and the local
 * subroutines of each font part. Draw then picks a glyph's program and part, and a fresh
 * CharString interprets the program and sends its lines and curves to the Outline. Both stages
 * find list entries through Index. Bytes are read from the FontFile only when needed, so it must
 * stay readable as long as this object is used.
 */
using System.Numerics;

namespace Engine.Graphics;

/// <summary>CFF outlines: contours written as small programs (Type 2 charstrings), as most OpenType fonts with thousands of letters have them.</summary>
internal sealed class CffOutlines : IOutlines
{
    private const int DeepestNesting = 10;

    private readonly FontFile _font;
    // The keys of the settings that count here; those of two parts count from 1200.
    private const int CharStrings = 17, Private = 18, Subroutines = 19, FontArray = 1236, FontChoice = 1237;

    private readonly Index _charStrings;
    private readonly Index _globalSubroutines;
    /// <summary>
    /// One list per font part; a font that is not divided into parts has a single one.
    /// </summary>
    private readonly Index[] _localSubroutines;
    /// <summary>
    /// Gives the index into _localSubroutines for a glyph.
    /// </summary>
    private readonly Func<int, int> _fontOf;

    public CffOutlines(FontFile font)
    {
        _font = font;
        var start = font["CFF "];
        // The lists at the front follow each other without a directory, so each is found from the
        // End of the one before: names, settings, strings (passed over), global subroutines. Byte
        // 2 of the table is the length of its header.
        var names = new Index(font, start + font.U8(start + 2));
        var settings = new Index(font, names.End);
        _globalSubroutines = new Index(font, new Index(font, settings.End).End);
        var top = ReadSettings(settings[0]);
        // Places in the settings count from the start of the table, hence the added start.
        _charStrings = new Index(font, start + (int)top[CharStrings][0]);
        // Without this key, all glyphs share the one Private block named in the top settings. With
        // it, each part has settings and a Private block of its own, and FontChoice tells which
        // part a glyph belongs to.
        if (!top.TryGetValue(FontArray, out var parts))
        {
            (_localSubroutines, _fontOf) = ([ReadSubroutines(top)], static _ => 0);
            return;
        }
        var all = new Index(font, start + (int)parts[0]);
        _localSubroutines = [.. Enumerable.Range(0, all.Count).Select(i => ReadSubroutines(ReadSettings(all[i])))];
        var choice = start + (int)top[FontChoice][0];
        // Form 0 stores one byte per glyph right behind the form byte; any other form is read as
        // ranges of glyphs.
        _fontOf = font.U8(choice) == 0 ? glyph => font.U8(choice + 1 + glyph) : glyph => FindRange(choice, glyph);

        Index ReadSubroutines(Dictionary<int, double[]> part)
        {
            // Private holds two numbers, the length and then the place of the block. A part
            // without the block or without subroutines gets a default Index, which is empty.
            if (!part.TryGetValue(Private, out var place))
                return default;
            var from = start + (int)place[1];
            // Unlike the other places, that of the subroutines counts from the start of the
            // Private block.
            return ReadSettings((from, from + (int)place[0])).TryGetValue(Subroutines, out var own) ? new Index(font, from + (int)own[0]) : default;
        }
    }

    public void Draw(ushort glyph, Outline outline)
    {
        var program = new CharString(_font, _globalSubroutines, _localSubroutines[_fontOf(glyph)], outline);
        program.Run(_charStrings[glyph], 0);
        // Called once, after the whole program; contours within a glyph follow each other by Begin
        // alone.
        outline.End();
    }

    /// <summary>
    /// Ranges are three bytes each, a first glyph and a part, sorted by first glyph. Searching from
    /// the back, the first range that starts at or before the glyph is the right one: with starts
    /// 0, 10 and 50, glyph 12 passes 50 and stops at 10.
    /// </summary>
    private int FindRange(int at, int glyph)
    {
        for (var i = _font.U16(at + 1) - 1; i >= 0; i--)
        {
            if (_font.U16(at + 3 + 3 * i) <= glyph)
                return _font.U8(at + 5 + 3 * i);
        }
        return 0;
    }

    /// <summary>Reads a DICT: numbers and the keys behind them.</summary>
    private Dictionary<int, double[]> ReadSettings((int From, int To) place)
    {
        var settings = new Dictionary<int, double[]>();
        var numbers = new List<double>();
        for (var at = place.From; at < place.To;)
        {
            var code = _font.U8(at++);
            switch (code)
            {
                case 28:
                    numbers.Add(_font.S16(at));
                    at += 2;
                    break;
                case 29:
                    numbers.Add(_font.S32(at));
                    at += 4;
                    break;
                // The number ends at a low half-byte of 15. If its digits end in the high half,
                // the low half is filled with 15 too, so testing the low half is enough. The 0
                // added afterwards keeps the numbers behind it in their positions.
                case 30:
                    // Written out digit by digit; nothing that is needed here is.
                    while ((_font.U8(at++) & 15) != 15)
                    {
                    }
                    numbers.Add(0);
                    break;
                case >= 32 and <= 246:
                    // One byte gives -107 to 107. The two cases below use a second byte to go on
                    // from 108 to 1131 and from -108 to -1131.
                    numbers.Add(code - 139);
                    break;
                case >= 247 and <= 250:
                    numbers.Add((code - 247) * 256 + _font.U8(at++) + 108);
                    break;
                case >= 251 and <= 254:
                    numbers.Add(-(code - 251) * 256 - _font.U8(at++) - 108);
                    break;
                default:
                    // Any other code is a key and takes all numbers collected since the last one.
                    // Code 12 announces a second byte: 12, 36 becomes 1236, which is FontArray.
                    settings[code == 12 ? 1200 + _font.U8(at++) : code] = [.. numbers];
                    numbers.Clear();
                    break;
            }
        }
        return settings;
    }

    /// <summary>An INDEX: a list of parts of the file.</summary>
    private readonly struct Index
    {
        private readonly FontFile _font;
        private readonly int _at;
        private readonly int _width;

        public Index(FontFile font, int at)
        {
            (_font, _at, Count) = (font, at, font.U16(at));
            // Must be set before End, because Place uses it. An empty list is only its two-byte
            // count and has no width byte.
            _width = Count == 0 ? 0 : font.U8(at + 2);
            End = Count == 0 ? at + 2 : Place(Count);
        }

        public int Count { get; }

        public int End { get; }

        public (int From, int To) this[int index] => (Place(index), Place(index + 1));

        /// <summary>
        /// Entries are stored as Count + 1 offsets of _width bytes, high byte first, counted from
        /// the byte before the data. With _at 100, Count 2, width 1 and offsets 1, 4, 9, the data
        /// begins at 106, entry 0 is 106 to 109 and End is 114. In an empty or default Index the
        /// width is 0, so nothing is read and every entry is an empty range.
        /// </summary>
        private int Place(int index)
        {
            var place = 0;
            for (var i = 0; i < _width; i++)
                place = place << 8 | _font.U8(_at + 3 + index * _width + i);
            return _at + 2 + (Count + 1) * _width + place;
        }
    }

    /// <summary>The commands of a charstring, under the names that the format gives them.</summary>
    private enum Operator
    {
        HStem = 1,
        VStem = 3,
        VMoveTo = 4,
        RLineTo = 5,
        HLineTo = 6,
        VLineTo = 7,
        RRCurveTo = 8,
        CallSubr = 10,
        Return = 11,
        Escape = 12,
        EndChar = 14,
        HStemHM = 18,
        HintMask = 19,
        CntrMask = 20,
        RMoveTo = 21,
        HMoveTo = 22,
        VStemHM = 23,
        RCurveLine = 24,
        RLineCurve = 25,
        VVCurveTo = 26,
        HHCurveTo = 27,
        CallGSubr = 29,
        VHCurveTo = 30,
        HVCurveTo = 31,
    }

    /// <summary>The commands that follow <see cref="Operator.Escape"/>: two flat curves that meet in a shallow dent.</summary>
    private enum FlexOperator
    {
        HFlex = 34,
        Flex = 35,
        HFlex1 = 36,
        Flex1 = 37,
    }

    /// <summary>Interprets the charstring of one letter: numbers are collected on a stack until a command uses them.</summary>
    private sealed class CharString(FontFile font, Index globalSubroutines, Index localSubroutines, Outline outline)
    {
        /// <summary>
        /// Shared by all nested calls of Run: a subroutine may use numbers that its caller left and
        /// leave some for the caller in turn.
        /// </summary>
        private readonly List<float> _numbers = [];
        private Vector2 _at;
        /// <summary>
        /// Hints are not applied, only counted, because the length of a mask depends on their
        /// number.
        /// </summary>
        private int _hints;
        private bool _ended;

        public void Run((int From, int To) place, int depth)
        {
            // The glyph's own program has depth 0. Calls beyond the limit are passed over, which
            // also ends a subroutine that calls itself.
            if (depth > DeepestNesting)
                return;
            // Because _ended is a field, an EndChar inside a subroutine stops the callers as well.
            for (var at = place.From; at < place.To && !_ended;)
            {
                var code = font.U8(at++);
                // Cases that end in continue keep the collected numbers; those that end in break
                // have used them, and the stack is cleared below.
                switch (code)
                {
                    case 28:
                        _numbers.Add(font.S16(at));
                        at += 2;
                        continue;
                    case >= 32 and <= 246:
                        _numbers.Add(code - 139);
                        continue;
                    case >= 247 and <= 250:
                        _numbers.Add((code - 247) * 256 + font.U8(at++) + 108);
                        continue;
                    case >= 251 and <= 254:
                        _numbers.Add(-(code - 251) * 256 - font.U8(at++) - 108);
                        continue;
                    case 255:
                        // Fixed point with 16 bits behind the point: 98304 gives 1.5.
                        _numbers.Add(font.S32(at) / 65536f);
                        at += 4;
                        continue;
                    case (int)Operator.CallSubr or (int)Operator.CallGSubr:
                        var list = code == (int)Operator.CallSubr ? localSubroutines : globalSubroutines;
                        // Subroutine numbers are stored shifted down by an amount that depends on
                        // the length of the list, so that more of them fit in short codes. In a
                        // list of fewer than 1240, -107 calls entry 0.
                        var index = (int)_numbers[^1] + (list.Count < 1240 ? 107 : list.Count < 33900 ? 1131 : 32768);
                        _numbers.RemoveAt(_numbers.Count - 1);
                        Run(list[index], depth + 1);
                        continue;
                    case (int)Operator.Return:
                        return;
                    case (int)Operator.HintMask or (int)Operator.CntrMask:
                        // The hints before it may go unnamed.
                        _hints += _numbers.Count / 2;
                        // The mask has one bit per hint in whole bytes, 9 hints taking 2. It must
                        // be skipped exactly, or its bits would be read as commands.
                        at += (_hints + 7) / 8;
                        break;
                    case (int)Operator.Escape:
                        DrawFlex((FlexOperator)font.U8(at++));
                        break;
                    default:
                        Draw((Operator)code);
                        break;
                }
                _numbers.Clear();
            }
        }

        private void Draw(Operator command)
        {
            var count = _numbers.Count;
            switch (command)
            {
                case Operator.HStem or Operator.VStem or Operator.HStemHM or Operator.VStemHM:
                    // A hint is two numbers; the division drops a width in front, so 5 numbers
                    // count as 2 hints.
                    _hints += count / 2;
                    break;
                // A letter's width may stand before its first step.
                case Operator.VMoveTo:
                    Begin(0, _numbers[^1]);
                    break;
                case Operator.RMoveTo:
                    Begin(_numbers[^2], _numbers[^1]);
                    break;
                case Operator.HMoveTo:
                    Begin(_numbers[^1], 0);
                    break;
                case Operator.RLineTo:
                    DrawLines(0, count);
                    break;
                case Operator.HLineTo or Operator.VLineTo:
                    // Level and upright lines take turns, and the command sets the first: HLineTo
                    // with 10, 20, 30 goes 10 across, 20 up, 30 across.
                    for (var i = 0; i < count; i++)
                        Line(i % 2 == 0 == (command == Operator.HLineTo) ? new Vector2(_numbers[i], 0) : new Vector2(0, _numbers[i]));
                    break;
                case Operator.RRCurveTo:
                    DrawCurves(0, count);
                    break;
                case Operator.RCurveLine:
                    DrawCurves(0, count - 2);
                    DrawLines(count - 2, count);
                    break;
                case Operator.RLineCurve:
                    DrawLines(0, count - 6);
                    DrawCurves(count - 6, count);
                    break;
                case Operator.VVCurveTo or Operator.HHCurveTo:
                    DrawSmoothCurves(upright: command == Operator.VVCurveTo);
                    break;
                case Operator.VHCurveTo or Operator.HVCurveTo:
                    DrawTurningCurves(upright: command == Operator.VHCurveTo);
                    break;
                case Operator.EndChar:
                    _ended = true;
                    break;
            }
        }

        private void DrawLines(int from, int to)
        {
            for (var i = from; i + 1 < to; i += 2)
                Line(new Vector2(_numbers[i], _numbers[i + 1]));
        }

        private void DrawCurves(int from, int to)
        {
            for (var i = from; i + 5 < to; i += 6)
                Curve(new Vector2(_numbers[i], _numbers[i + 1]), new Vector2(_numbers[i + 2], _numbers[i + 3]), new Vector2(_numbers[i + 4], _numbers[i + 5]));
        }

        /// <summary>Curves that begin and end in the same direction.</summary>
        private void DrawSmoothCurves(bool upright)
        {
            // A number left over from groups of four stands in front and tilts the start of the
            // first curve only. With 9 numbers, the first is aside and the curves begin at 1 and
            // 5.
            var i = _numbers.Count % 4;
            var aside = i == 1 ? _numbers[0] : 0;
            for (; i + 3 < _numbers.Count; i += 4)
            {
                var middle = new Vector2(_numbers[i + 1], _numbers[i + 2]);
                if (upright)
                    Curve(new Vector2(aside, _numbers[i]), middle, new Vector2(0, _numbers[i + 3]));
                else
                    Curve(new Vector2(_numbers[i], aside), middle, new Vector2(_numbers[i + 3], 0));
                aside = 0;
            }
        }

        /// <summary>Curves that begin upright and end level, or the other way round, by turns.</summary>
        private void DrawTurningCurves(bool upright)
        {
            for (var i = 0; i + 3 < _numbers.Count; i += 4, upright = !upright)
            {
                var middle = new Vector2(_numbers[i + 1], _numbers[i + 2]);
                // Here the extra number stands at the end and tilts the end of the last curve.
                // With 9 numbers, the curve at 4 has five left and takes the one at 8.
                var aside = _numbers.Count - i == 5 ? _numbers[i + 4] : 0;
                if (upright)
                    Curve(new Vector2(0, _numbers[i]), middle, new Vector2(_numbers[i + 3], aside));
                else
                    Curve(new Vector2(_numbers[i], 0), middle, new Vector2(aside, _numbers[i + 3]));
            }
        }

        private void DrawFlex(FlexOperator command)
        {
            var n = _numbers;
            // Kept before drawing, since each Curve moves _at and two of the forms must return to
            // a coordinate of the start.
            var begin = _at;
            switch (command)
            {
                case FlexOperator.HFlex:
                    Curve(new Vector2(n[0], 0), new Vector2(n[1], n[2]), new Vector2(n[3], 0));
                    Curve(new Vector2(n[4], 0), new Vector2(n[5], -n[2]), new Vector2(n[6], 0));
                    break;
                case FlexOperator.Flex:
                    // The thirteenth number, the depth of the dent, is not used: the two curves
                    // are drawn at any size.
                    DrawCurves(0, 12);
                    break;
                case FlexOperator.HFlex1:
                    Curve(new Vector2(n[0], n[1]), new Vector2(n[2], n[3]), new Vector2(n[4], 0));
                    // The first curve has already moved _at, so the last step cancels all height
                    // gained since begin. If the first curve rose 25 and n[7] is -18, the step is
                    // -7.
                    Curve(new Vector2(n[5], 0), new Vector2(n[6], n[7]), new Vector2(n[8], begin.Y - _at.Y - n[7]));
                    break;
                case FlexOperator.Flex1:
                    DrawCurves(0, 6);
                    // The way from the start to the last control point. The single number left
                    // goes along its longer axis, and the other axis returns to the start: for a
                    // way of (50, 3) and n[10] of 8, the last step is (8, -3).
                    var way = _at + new Vector2(n[6] + n[8], n[7] + n[9]) - begin;
                    var end = Math.Abs(way.X) > Math.Abs(way.Y) ? new Vector2(n[10], -way.Y) : new Vector2(-way.X, n[10]);
                    Curve(new Vector2(n[6], n[7]), new Vector2(n[8], n[9]), end);
                    break;
            }
        }

        private void Begin(float x, float y) => outline.Begin(_at += new Vector2(x, y));

        private void Line(Vector2 step) => outline.Line(_at += step);

        /// <summary>
        /// Each step counts from the point before it, not from the start of the curve; the end
        /// becomes the new position.
        /// </summary>
        private void Curve(Vector2 first, Vector2 second, Vector2 third)
        {
            var a = _at + first;
            var b = a + second;
            outline.Curve(a, b, _at = b + third);
        }
    }
}
