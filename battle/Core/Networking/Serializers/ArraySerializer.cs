/*
 * Sends an array as a four-byte count and then its elements, each handled by the underlying
 * serialiser, so subclasses only choose that serialiser.
 */
using System.Numerics;

namespace Taloran.Shared.Game.Networking.Net.Serializer;

/// <summary>Writes the number of elements, followed by the elements.</summary>
public class ArraySerializer<T>(IPropertySerializer<T> underlyingSerializer) : BaseSerializer<T[]>
{
    /// <summary>
    /// Looks the element serialiser up once, so a later change to the default does not affect this
    /// instance.
    /// </summary>
    public ArraySerializer()
        : this((IPropertySerializer<T>)Serializers.GetSerializer(typeof(T))!)
    {
    }

    public override void Serialize(NetworkWriter writer, T[] value)
    {
        writer.WriteInt32(value.Length);
        foreach (var element in value)
            underlyingSerializer.Serialize(writer, element);
    }

    public override T[] Deserialize(NetworkReader reader)
    {
        // CreateArray checks the count before allocating: a count of 1000 with 10 bytes left
        // throws.
        var elements = reader.CreateArray<T>(reader.ReadInt32());
        for (var i = 0; i < elements.Length; i++)
            elements[i] = underlyingSerializer.Deserialize(reader);
        return elements;
    }
}

public sealed class Vector2ArraySerializer : ArraySerializer<Vector2>;

public sealed class Vector3ArraySerializer : ArraySerializer<Vector3>;
