using System.Buffers.Binary;
using System.Numerics;
using System.Text;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>
/// Reads values in the order in which a <see cref="NetworkWriter"/> wrote them. Throws an
/// <see cref="ArgumentOutOfRangeException"/> if the data ends too early or a length is invalid. Untrusted clients can send such data.
/// </summary>
public sealed class NetworkReader
{
    private byte[] _buffer = [];
    private int _position;
    private int _end;

    /// <summary>The number of bytes that have not been read yet.</summary>
    public int Remaining => _end - _position;

    /// <summary>Copies the given bytes and starts reading at the first one.</summary>
    public void Load(ReadOnlySpan<byte> source)
    {
        if (_buffer.Length < source.Length)
            _buffer = new byte[Math.Max(source.Length, _buffer.Length * 2)];
        source.CopyTo(_buffer);
        (_position, _end) = (0, source.Length);
    }

    public byte ReadByte() => Consume(1)[0];

    public bool ReadBoolean() => ReadByte() == 1;

    public short ReadInt16() => BinaryPrimitives.ReadInt16LittleEndian(Consume(2));

    public ushort ReadUInt16() => BinaryPrimitives.ReadUInt16LittleEndian(Consume(2));

    public int ReadInt32() => BinaryPrimitives.ReadInt32LittleEndian(Consume(4));

    public long ReadInt64() => BinaryPrimitives.ReadInt64LittleEndian(Consume(8));

    public float ReadSingle() => BinaryPrimitives.ReadSingleLittleEndian(Consume(4));

    public double ReadDouble() => BinaryPrimitives.ReadDoubleLittleEndian(Consume(8));

    public Vector2 ReadVector2() => new(ReadSingle(), ReadSingle());

    public Vector3 ReadVector3() => new(ReadSingle(), ReadSingle(), ReadSingle());

    public Quaternion ReadQuaternion() => new(ReadSingle(), ReadSingle(), ReadSingle(), ReadSingle());

    public uint ReadPackedUInt32()
    {
        var value = ReadPackedUInt64();
        ArgumentOutOfRangeException.ThrowIfGreaterThan(value, uint.MaxValue);
        return (uint)value;
    }

    public ulong ReadPackedUInt64()
    {
        var first = ReadByte();
        switch (first)
        {
            case <= PackedIntegerFormat.MaxInOneByte:
                return first;
            case < PackedIntegerFormat.ThreeBytePrefix:
                return PackedIntegerFormat.MaxInOneByte + 256ul * (byte)(first - PackedIntegerFormat.TwoBytePrefix) + ReadByte();
            case PackedIntegerFormat.ThreeBytePrefix:
                return PackedIntegerFormat.MaxInTwoBytes + 1 + 256ul * ReadByte() + ReadByte();
        }
        ulong value = 0;
        for (var shift = 0; shift < 8 * (first - PackedIntegerFormat.ThreeBytePrefix + 2); shift += 8)
            value |= (ulong)ReadByte() << shift;
        return value;
    }

    public string ReadString()
    {
        var size = ReadUInt16();
        ArgumentOutOfRangeException.ThrowIfGreaterThan<int>(size, short.MaxValue);
        return Encoding.UTF8.GetString(Consume(size));
    }

    /// <summary>Reads a block of bytes with a length prefix. The result is valid until the next call to <see cref="Load"/>.</summary>
    public ReadOnlySpan<byte> ReadBlock() => Consume(ReadUInt16());

    /// <summary>Reads the given number of bytes. The result is valid until the next call to <see cref="Load"/>.</summary>
    public ReadOnlySpan<byte> ReadBytes(int count) => Consume(count);

    /// <summary>Creates an array for elements that are read next. Throws if there are fewer bytes left than elements.</summary>
    public T[] CreateArray<T>(int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(count);
        ArgumentOutOfRangeException.ThrowIfGreaterThan(count, Remaining);
        return count == 0 ? [] : new T[count];
    }

    private ReadOnlySpan<byte> Consume(int count)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(count, Remaining);
        _position += count;
        return _buffer.AsSpan(_position - count, count);
    }
}
