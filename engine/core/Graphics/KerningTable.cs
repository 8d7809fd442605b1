/*
 * Reads pair kerning from the bytes of a font once, then answers lookups from arrays. The
 * constructor follows offsets to the first subtable of the first lookup, gives each glyph a left
 * and a right class, and copies the distances, multiplied by the unit. Between then needs just two
 * class lookups and one index.
 */
using System.Buffers.Binary;

namespace Engine.Graphics;

/// <summary>Kerning from the GPOS table: distances between neighbouring letters, kept by classes of similar letters.</summary>
internal sealed class KerningTable
{
    private readonly ushort[] _left;
    private readonly ushort[] _right;
    private readonly float[] _values;
    private readonly int _rightClasses;

    public KerningTable(ReadOnlySpan<byte> font, int positions, int glyphCount, float unit)
    {
        _left = new ushort[glyphCount];
        _right = new ushort[glyphCount];
        var lookups = positions + U16(font, positions + 8);
        var lookup = lookups + U16(font, lookups + 2);
        var pairs = lookup + U16(font, lookup + 6);
        // In order: pair adjustment, the class-based format, a left value that holds just the
        // advance, and no right value. The fixed two-byte step through the values below relies on
        // this.
        if (U16(font, lookup) != 2 || U16(font, pairs) != 2 || U16(font, pairs + 4) != 4 || U16(font, pairs + 6) != 0)
            throw new NotSupportedException("Kerning must be one table of letter classes that moves the left letter's end.");
        ReadClasses(font, pairs + U16(font, pairs + 8), _left);
        ReadClasses(font, pairs + U16(font, pairs + 10), _right);
        // Must follow the reading of the left classes, which would otherwise overwrite its
        // markers.
        HideUncovered(font, pairs + U16(font, pairs + 2));
        _rightClasses = U16(font, pairs + 14);
        _values = new float[U16(font, pairs + 12) * _rightClasses];
        for (var i = 0; i < _values.Length; i++)
            _values[i] = (short)U16(font, pairs + 16 + 2 * i) * unit;
    }

    /// <summary>
    /// Values lie row by row, one row per left class: with 5 right classes, left class 2 and right
    /// class 3 give index 13. A left glyph marked as uncovered gets 0.
    /// </summary>
    public float Between(ushort left, ushort right) => _left[left] == ushort.MaxValue ? 0 : _values[_left[left] * _rightClasses + _right[right]];

    private static void ReadClasses(ReadOnlySpan<byte> font, int at, ushort[] classes)
    {
        if (U16(font, at) == 1)
        {
            var first = U16(font, at + 2);
            for (var i = 0; i < U16(font, at + 4); i++)
                classes[first + i] = U16(font, at + 6 + 2 * i);
            return;
        }
        // Ranges include their last glyph, hence the + 1: 10 to 12 fills three entries. Unlisted
        // glyphs keep class 0.
        for (var i = 0; i < U16(font, at + 2); i++)
            classes.AsSpan(U16(font, at + 4 + 6 * i)..(U16(font, at + 6 + 6 * i) + 1)).Fill(U16(font, at + 8 + 6 * i));
    }

    /// <summary>Class 0 holds all other letters; only those that the table covers take part as left neighbours.</summary>
    private void HideUncovered(ReadOnlySpan<byte> font, int at)
    {
        var covered = new bool[_left.Length];
        var ranges = U16(font, at) == 2;
        for (var i = 0; i < U16(font, at + 2); i++)
        {
            if (ranges)
                covered.AsSpan(U16(font, at + 4 + 6 * i)..(U16(font, at + 6 + 6 * i) + 1)).Fill(true);
            else
                covered[U16(font, at + 4 + 2 * i)] = true;
        }
        for (var i = 0; i < covered.Length; i++)
        {
            if (!covered[i])
                _left[i] = ushort.MaxValue;
        }
    }

    private static ushort U16(ReadOnlySpan<byte> font, int at) => BinaryPrimitives.ReadUInt16BigEndian(font[at..]);
}
