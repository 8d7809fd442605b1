using System.Runtime.CompilerServices;

namespace Taloran.Shared.Game.Networking.Net.Serializer;

/// <summary>Writes the number of an enumeration's value in two bytes.</summary>
public sealed class EnumSerializer<T> : BaseSerializer<T> where T : struct, Enum
{
    public override void Serialize(NetworkWriter writer, T value) => writer.WriteInt16(checked((short)ToNumber(value)));

    public override T Deserialize(NetworkReader reader)
    {
        var number = (int)reader.ReadInt16();
        return Unsafe.SizeOf<T>() == 1 ? Unsafe.BitCast<byte, T>((byte)number) : Unsafe.BitCast<int, T>(number);
    }

    // Avoids boxing: the battle's enumerations are as wide as a byte or an integer.
    private static int ToNumber(T value) => Unsafe.SizeOf<T>() == 1 ? Unsafe.BitCast<T, byte>(value) : Unsafe.BitCast<T, int>(value);
}
