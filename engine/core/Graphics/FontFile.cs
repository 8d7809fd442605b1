using System.Buffers.Binary;
using System.Text;

namespace Engine.Graphics;

/// <summary>The tables of a TrueType or OpenType file; of a collection (TTC) those of its first font.</summary>
internal sealed class FontFile
{
    private readonly byte[] _data;
    private readonly Dictionary<string, int> _tables = [];

    public FontFile(byte[] data)
    {
        _data = data;
        foreach (var (name, place, _) in ListTables(data))
            _tables[name] = place;
    }

    public ReadOnlySpan<byte> Data => _data;

    /// <summary>Where a table begins, or null.</summary>
    public int? Find(string table) => _tables.TryGetValue(table, out var place) ? place : null;

    public int this[string table] => Find(table) ?? throw new NotSupportedException($"The font has no table '{table}'.");

    /// <summary>Reads only the table that says which characters a font has; null when the file is no font.</summary>
    public static CharacterTable? ReadCharacters(string path)
    {
        using var file = File.OpenRead(path);
        var head = Read(0, 4096);
        // In a collection the first font's list may stand anywhere.
        if (head.AsSpan().StartsWith("ttcf"u8) && Start(head) is > 2048 and var far)
            head = [.. head[..12], 0, 0, 0, 16, .. Read(far, 2048)];
        foreach (var (name, place, length) in ListTables(head))
        {
            if (name == "cmap")
                return new CharacterTable(Read(place, length), 0);
        }
        return null;

        byte[] Read(int from, int length)
        {
            var part = new byte[Math.Min(length, Math.Max(file.Length - from, 0))];
            file.Position = from;
            file.ReadExactly(part);
            return part;
        }
    }

    public int U8(int at) => _data[at];

    public int U16(int at) => BinaryPrimitives.ReadUInt16BigEndian(_data.AsSpan(at));

    public int S16(int at) => BinaryPrimitives.ReadInt16BigEndian(_data.AsSpan(at));

    public int S32(int at) => BinaryPrimitives.ReadInt32BigEndian(_data.AsSpan(at));

    private static int Start(byte[] data) => data.AsSpan().StartsWith("ttcf"u8) ? BinaryPrimitives.ReadInt32BigEndian(data.AsSpan(12)) : 0;

    private static IEnumerable<(string Name, int Place, int Length)> ListTables(byte[] data)
    {
        var start = Start(data);
        for (var i = 0; i < BinaryPrimitives.ReadUInt16BigEndian(data.AsSpan(start + 4)); i++)
        {
            var entry = start + 12 + 16 * i;
            yield return (Encoding.ASCII.GetString(data, entry, 4), BinaryPrimitives.ReadInt32BigEndian(data.AsSpan(entry + 8)), BinaryPrimitives.ReadInt32BigEndian(data.AsSpan(entry + 12)));
        }
    }
}
