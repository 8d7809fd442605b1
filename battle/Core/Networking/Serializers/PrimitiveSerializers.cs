/*
 * Connects each basic type to the matching pair of methods of NetworkWriter and NetworkReader. The
 * wire holds no type information, so both sides must use the same serialiser for a value. Signed
 * integers have a fixed size, while uint and ulong have a variable one.
 */
using System.Numerics;

namespace Taloran.Shared.Game.Networking.Net.Serializer;

public sealed class BoolSerializer : BaseSerializer<bool>
{
    public override void Serialize(NetworkWriter writer, bool value) => writer.WriteBoolean(value);

    /// <summary>
    /// Only a byte of 1 counts as true; other values give false.
    /// </summary>
    public override bool Deserialize(NetworkReader reader) => reader.ReadBoolean();
}

public sealed class ByteSerializer : BaseSerializer<byte>
{
    public override void Serialize(NetworkWriter writer, byte value) => writer.WriteByte(value);

    public override byte Deserialize(NetworkReader reader) => reader.ReadByte();
}

public sealed class ShortSerializer : BaseSerializer<short>
{
    public override void Serialize(NetworkWriter writer, short value) => writer.WriteInt16(value);

    public override short Deserialize(NetworkReader reader) => reader.ReadInt16();
}

public sealed class IntSerializer : BaseSerializer<int>
{
    public override void Serialize(NetworkWriter writer, int value) => writer.WriteInt32(value);

    public override int Deserialize(NetworkReader reader) => reader.ReadInt32();
}

public sealed class UIntSerializer : BaseSerializer<uint>
{
    /// <summary>
    /// Takes one byte up to 240, two up to 2287, three up to 67823, otherwise four or five. For
    /// 1000, the remainder 760 is sent as 243 (241 + 760 / 256) and 248 (760 % 256).
    /// </summary>
    public override void Serialize(NetworkWriter writer, uint value) => writer.WritePackedUInt32(value);

    /// <summary>
    /// Throws if the packed number exceeds uint.MaxValue, because the packed format itself can hold
    /// 64 bits.
    /// </summary>
    public override uint Deserialize(NetworkReader reader) => reader.ReadPackedUInt32();
}

public sealed class LongSerializer : BaseSerializer<long>
{
    public override void Serialize(NetworkWriter writer, long value) => writer.WriteInt64(value);

    public override long Deserialize(NetworkReader reader) => reader.ReadInt64();
}

public sealed class ULongSerializer : BaseSerializer<ulong>
{
    /// <summary>
    /// Large numbers cost more than a fixed eight bytes: from 2^56 on, the prefix makes it nine.
    /// </summary>
    public override void Serialize(NetworkWriter writer, ulong value) => writer.WritePackedUInt64(value);

    public override ulong Deserialize(NetworkReader reader) => reader.ReadPackedUInt64();
}

public sealed class FloatSerializer : BaseSerializer<float>
{
    public override void Serialize(NetworkWriter writer, float value) => writer.WriteSingle(value);

    public override float Deserialize(NetworkReader reader) => reader.ReadSingle();
}

public sealed class DoubleSerializer : BaseSerializer<double>
{
    public override void Serialize(NetworkWriter writer, double value) => writer.WriteDouble(value);

    public override double Deserialize(NetworkReader reader) => reader.ReadDouble();
}

public sealed class Vector2Serializer : BaseSerializer<Vector2>
{
    public override void Serialize(NetworkWriter writer, Vector2 value) => writer.WriteVector2(value);

    public override Vector2 Deserialize(NetworkReader reader) => reader.ReadVector2();
}

/// <summary>
/// Not sealed, because QuantizedSerializer overrides the writing and inherits the reading.
/// </summary>
public class Vector3Serializer : BaseSerializer<Vector3>
{
    public override void Serialize(NetworkWriter writer, Vector3 value) => writer.WriteVector3(value);

    public override Vector3 Deserialize(NetworkReader reader) => reader.ReadVector3();
}

public sealed class StringSerializer : BaseSerializer<string?>
{
    /// <summary>
    /// Throws if the text takes more than 32767 bytes in UTF-8.
    /// </summary>
    public override void Serialize(NetworkWriter writer, string? value) => writer.WriteString(value);

    public override string Deserialize(NetworkReader reader) => reader.ReadString();
}

public sealed class BytesSerializer : BaseSerializer<byte[]>
{
    public override void Serialize(NetworkWriter writer, byte[] value)
    {
        // Without this check, null would convert to an empty span and arrive as an empty array.
        ArgumentNullException.ThrowIfNull(value);
        // The length prefix has two bytes, so more than 65535 bytes throw.
        writer.WriteBlock(value);
    }

    /// <summary>
    /// The block points into the reader's buffer, which the next Load can overwrite, so the result
    /// must be a copy.
    /// </summary>
    public override byte[] Deserialize(NetworkReader reader) => reader.ReadBlock().ToArray();
}
