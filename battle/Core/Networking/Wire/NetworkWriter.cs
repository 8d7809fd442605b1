using System.Buffers.Binary;
using System.Numerics;
using System.Text;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Writes values into a buffer that grows as needed and can be reused. Numbers with a fixed size are little-endian.</summary>
public sealed class NetworkWriter
{
    private byte[] _buffer = new byte[256];

    public int Length { get; private set; }

    public ReadOnlySpan<byte> Written => _buffer.AsSpan(0, Length);

    /// <summary>Discards everything after the given length.</summary>
    public void Reset(int length = 0) => Length = length;

    public void WriteByte(byte value) => Reserve(1)[0] = value;

    public void WriteBoolean(bool value) => WriteByte(value ? (byte)1 : (byte)0);

    public void WriteInt16(short value) => BinaryPrimitives.WriteInt16LittleEndian(Reserve(2), value);

    public void WriteUInt16(ushort value) => BinaryPrimitives.WriteUInt16LittleEndian(Reserve(2), value);

    public void WriteInt32(int value) => BinaryPrimitives.WriteInt32LittleEndian(Reserve(4), value);

    public void WriteInt64(long value) => BinaryPrimitives.WriteInt64LittleEndian(Reserve(8), value);

    public void WriteSingle(float value) => BinaryPrimitives.WriteSingleLittleEndian(Reserve(4), value);

    public void WriteDouble(double value) => BinaryPrimitives.WriteDoubleLittleEndian(Reserve(8), value);

    public void WriteVector2(Vector2 value)
    {
        WriteSingle(value.X);
        WriteSingle(value.Y);
    }

    public void WriteVector3(Vector3 value)
    {
        WriteSingle(value.X);
        WriteSingle(value.Y);
        WriteSingle(value.Z);
    }

    public void WriteQuaternion(Quaternion value)
    {
        WriteSingle(value.X);
        WriteSingle(value.Y);
        WriteSingle(value.Z);
        WriteSingle(value.W);
    }

    /// <summary>Writes a variable-length integer of one to five bytes. Small numbers take fewer bytes.</summary>
    public void WritePackedUInt32(uint value) => WritePackedUInt64(value);

    /// <summary>Writes a variable-length integer of one to nine bytes. Small numbers take fewer bytes.</summary>
    public void WritePackedUInt64(ulong value)
    {
        switch (value)
        {
            case <= PackedIntegerFormat.MaxInOneByte:
                WriteByte((byte)value);
                return;
            case <= PackedIntegerFormat.MaxInTwoBytes:
                value -= PackedIntegerFormat.MaxInOneByte;
                WriteByte((byte)(value / 256 + PackedIntegerFormat.TwoBytePrefix));
                WriteByte((byte)value);
                return;
            case <= PackedIntegerFormat.MaxInThreeBytes:
                value -= PackedIntegerFormat.MaxInTwoBytes + 1;
                WriteByte(PackedIntegerFormat.ThreeBytePrefix);
                WriteByte((byte)(value / 256));
                WriteByte((byte)value);
                return;
        }
        var size = Math.Max(3, (71 - BitOperations.LeadingZeroCount(value)) / 8);
        WriteByte((byte)(PackedIntegerFormat.ThreeBytePrefix + size - 2));
        for (; size > 0; size--, value >>= 8)
            WriteByte((byte)value);
    }

    /// <summary>Writes a string. Null arrives as an empty string.</summary>
    public void WriteString(string? value)
    {
        var size = Encoding.UTF8.GetByteCount(value ?? "");
        ArgumentOutOfRangeException.ThrowIfGreaterThan(size, short.MaxValue, nameof(value));
        WriteUInt16((ushort)size);
        Encoding.UTF8.GetBytes(value ?? "", Reserve(size));
    }

    /// <summary>Writes a block of bytes with a length prefix.</summary>
    public void WriteBlock(ReadOnlySpan<byte> value)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(value.Length, ushort.MaxValue, nameof(value));
        WriteUInt16((ushort)value.Length);
        WriteBytes(value);
    }

    /// <summary>Writes bytes without a length prefix.</summary>
    public void WriteBytes(ReadOnlySpan<byte> value) => value.CopyTo(Reserve(value.Length));

    /// <summary>Reserves two bytes for a length prefix. Pass the result to <see cref="FillLengthPrefix"/>.</summary>
    public int ReserveLengthPrefix()
    {
        WriteUInt16(0);
        return Length;
    }

    /// <summary>Fills in a length prefix with the number of bytes written since <see cref="ReserveLengthPrefix"/>.</summary>
    /// <param name="excluded">The number of these bytes that the length does not include.</param>
    public void FillLengthPrefix(int start, int excluded = 0)
    {
        var size = Length - start - excluded;
        if (size > ushort.MaxValue)
            throw new InvalidOperationException($"{size} bytes do not fit into one message.");
        BinaryPrimitives.WriteUInt16LittleEndian(_buffer.AsSpan(start - 2), (ushort)size);
    }

    private Span<byte> Reserve(int size)
    {
        if (Length + size > _buffer.Length)
            Array.Resize(ref _buffer, Math.Max(Length + size, _buffer.Length * 2));
        var reserved = _buffer.AsSpan(Length, size);
        Length += size;
        return reserved;
    }
}

/// <summary>The format of variable-length integers.</summary>
internal static class PackedIntegerFormat
{
    public const byte MaxInOneByte = 240;
    public const int MaxInTwoBytes = 2287;
    public const int MaxInThreeBytes = 67823;
    public const byte TwoBytePrefix = 241;
    public const byte ThreeBytePrefix = 249;
}
