using System.Runtime.CompilerServices;

namespace Taloran.Shared.Game.Networking.Net.Serializer;

/// <summary>Writes an enumeration value as a two-byte integer.</summary>
public sealed class EnumSerializer<T> : BaseSerializer<T> where T : struct, Enum
{
    public override void Serialize(NetworkWriter writer, T value) => writer.WriteInt16(checked((short)ToNumber(value)));

    public override T Deserialize(NetworkReader reader)
    {
        var number = (int)reader.ReadInt16();
        return Unsafe.SizeOf<T>() == 1 ? Unsafe.BitCast<byte, T>((byte)number) : Unsafe.BitCast<int, T>(number);
    }

    // Avoids boxing. Only supports enumerations that are based on byte or int.
    private static int ToNumber(T value) => Unsafe.SizeOf<T>() == 1 ? Unsafe.BitCast<T, byte>(value) : Unsafe.BitCast<T, int>(value);
}
