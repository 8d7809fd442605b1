/*
 * Picks one character table when constructed, then answers each lookup by binary search directly
 * in the font's bytes. The constructor sets the table's position and format, and Find uses that
 * format to choose the search. The byte array is kept, not copied, so it must stay unchanged.
 * Numbers are big-endian.
 */
using System.Buffers.Binary;

namespace Engine.Graphics;

/// <summary>A font's cmap table: tells which glyph stands for a character.</summary>
internal sealed class CharacterTable
{
    private readonly byte[] _data;
    private readonly int _at;
    private readonly bool _wide;

    /// <param name="at">Where the font's list of such tables begins.</param>
    public CharacterTable(byte[] data, int at)
    {
        _data = data;
        for (var i = 0; i < U16(at + 2); i++)
        {
            // Offsets in the list count from the list's own start, hence the added position.
            var table = at + S32(at + 4 + 8 * i + 4);
            var format = U16(table);
            // Format 12 has room for all characters, format 4 for the first 65,536.
            if (format == 12 || format == 4 && !_wide)
                (_at, _wide) = (table, format == 12);
        }
        // Position 0 holds the list's header at best, so 0 can mean that nothing was found.
        if (_at == 0)
            throw new NotSupportedException("The font has no table of characters that can be read.");
    }

    /// <summary>The glyph for a character, or 0.</summary>
    public ushort Find(int character) => _wide ? FindWide(character) : character < 0xFFFF ? FindNarrow(character) : (ushort)0;

    /// <summary>Binary search in format 12.</summary>
    private ushort FindWide(int character)
    {
        var (low, high) = (0, S32(_at + 12));
        while (low < high)
        {
            var middle = (low + high) / 2;
            // Groups take 12 bytes: first character, last character, first glyph. With 65, 90 and
            // 10, character 67 gives glyph 12.
            var group = _at + 16 + 12 * middle;
            if (character > S32(group + 4))
                low = middle + 1;
            else if (character < S32(group))
                high = middle;
            else
                return (ushort)(S32(group + 8) + character - S32(group));
        }
        return 0;
    }

    /// <summary>Binary search in format 4.</summary>
    private ushort FindNarrow(int character)
    {
        // Twice the number of segments, which is also the byte length of each parallel array
        // below.
        var width = U16(_at + 6);
        var (low, high) = (0, width / 2);
        while (low < high)
        {
            var middle = (low + high) / 2;
            if (character > U16(_at + 14 + 2 * middle))
                low = middle + 1;
            else
                high = middle;
        }
        var segment = 2 * low;
        // The search only compared last characters, so a character in a gap between segments is
        // rejected here.
        if (segment >= width || character < U16(_at + 16 + width + segment))
            return 0;
        var place = _at + 16 + 3 * width + segment;
        // A non-zero offset counts from the place where it is stored itself.
        var glyph = U16(place) == 0 ? character : U16(place + U16(place) + 2 * (character - U16(_at + 16 + width + segment)));
        // The cast wraps the sum at 65,536: 65 + 65,475 gives glyph 4.
        return glyph == 0 ? (ushort)0 : (ushort)(glyph + U16(_at + 16 + 2 * width + segment));
    }

    private int U16(int at) => BinaryPrimitives.ReadUInt16BigEndian(_data.AsSpan(at));

    private int S32(int at) => BinaryPrimitives.ReadInt32BigEndian(_data.AsSpan(at));
}
