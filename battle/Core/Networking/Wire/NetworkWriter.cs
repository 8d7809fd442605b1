using System.Buffers.Binary;
using System.Numerics;
using System.Text;

namespace Taloran.Shared.Game.Networking.Net;

/// <summary>Writes values one after another into a buffer that grows and is used again; fixed widths are little-endian.</summary>
public sealed class NetworkWriter
{
    private byte[] _buffer = new byte[256];

    public int Length { get; private set; }

    public ReadOnlySpan<byte> Written => _buffer.AsSpan(0, Length);

    /// <summary>Drops what was written after a position.</summary>
    public void Reset(int length = 0) => Length = length;

    public void WriteByte(byte value) => Claim(1)[0] = value;

    public void WriteBoolean(bool value) => WriteByte(value ? (byte)1 : (byte)0);

    public void WriteInt16(short value) => BinaryPrimitives.WriteInt16LittleEndian(Claim(2), value);

    public void WriteUInt16(ushort value) => BinaryPrimitives.WriteUInt16LittleEndian(Claim(2), value);

    public void WriteInt32(int value) => BinaryPrimitives.WriteInt32LittleEndian(Claim(4), value);

    public void WriteInt64(long value) => BinaryPrimitives.WriteInt64LittleEndian(Claim(8), value);

    public void WriteSingle(float value) => BinaryPrimitives.WriteSingleLittleEndian(Claim(4), value);

    public void WriteDouble(double value) => BinaryPrimitives.WriteDoubleLittleEndian(Claim(8), value);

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

    /// <summary>Variable-length integer: writes a number in one to five bytes, small ones in few.</summary>
    public void WritePackedUInt32(uint value) => WritePackedUInt64(value);

    /// <summary>Variable-length integer: writes a number in one to nine bytes, small ones in few.</summary>
    public void WritePackedUInt64(ulong value)
    {
        switch (value)
        {
            case <= PackedNumber.LastInOne:
                WriteByte((byte)value);
                return;
            case <= PackedNumber.LastInTwo:
                value -= PackedNumber.LastInOne;
                WriteByte((byte)(value / 256 + PackedNumber.FirstOfTwo));
                WriteByte((byte)value);
                return;
            case <= PackedNumber.LastInThree:
                value -= PackedNumber.LastInTwo + 1;
                WriteByte(PackedNumber.Three);
                WriteByte((byte)(value / 256));
                WriteByte((byte)value);
                return;
        }
        var size = Math.Max(3, (71 - BitOperations.LeadingZeroCount(value)) / 8);
        WriteByte((byte)(PackedNumber.Three + size - 2));
        for (; size > 0; size--, value >>= 8)
            WriteByte((byte)value);
    }

    /// <summary>Writes a text; a missing one arrives as an empty one.</summary>
    public void WriteString(string? value)
    {
        var size = Encoding.UTF8.GetByteCount(value ?? "");
        ArgumentOutOfRangeException.ThrowIfGreaterThan(size, short.MaxValue, nameof(value));
        WriteUInt16((ushort)size);
        Encoding.UTF8.GetBytes(value ?? "", Claim(size));
    }

    /// <summary>Writes a length-prefixed block of bytes; a missing one arrives as an empty one.</summary>
    public void WriteBlock(ReadOnlySpan<byte> value)
    {
        ArgumentOutOfRangeException.ThrowIfGreaterThan(value.Length, ushort.MaxValue, nameof(value));
        WriteUInt16((ushort)value.Length);
        WriteBytes(value);
    }

    /// <summary>Writes bytes without a length prefix.</summary>
    public void WriteBytes(ReadOnlySpan<byte> value) => value.CopyTo(Claim(value.Length));

    /// <summary>Reserves two bytes for a length prefix; hand the result to <see cref="CloseSize"/>.</summary>
    public int OpenSize()
    {
        WriteUInt16(0);
        return Length;
    }

    /// <summary>Fills in the length prefix that <see cref="OpenSize"/> reserved, not counting some of the bytes written since.</summary>
    public void CloseSize(int start, int uncounted = 0)
    {
        var size = Length - start - uncounted;
        if (size > ushort.MaxValue)
            throw new InvalidOperationException($"{size} bytes do not fit into one message.");
        BinaryPrimitives.WriteUInt16LittleEndian(_buffer.AsSpan(start - 2), (ushort)size);
    }

    private Span<byte> Claim(int size)
    {
        if (Length + size > _buffer.Length)
            Array.Resize(ref _buffer, Math.Max(Length + size, _buffer.Length * 2));
        var claimed = _buffer.AsSpan(Length, size);
        Length += size;
        return claimed;
    }
}

/// <summary>The thresholds between the lengths of variable-length integers.</summary>
internal static class PackedNumber
{
    public const byte LastInOne = 240;
    public const int LastInTwo = 2287;
    public const int LastInThree = 67823;
    public const byte FirstOfTwo = 241;
    public const byte Three = 249;
}
