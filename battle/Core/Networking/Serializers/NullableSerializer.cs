namespace Taloran.Shared.Game.Networking.Net.Serializer;

/// <summary>Writes whether there is a value, followed by the value if there is one.</summary>
public sealed class NullableSerializer<T>(IPropertySerializer<T> underlyingTypeSerializer) : BaseSerializer<T?> where T : struct
{
    public override void Serialize(NetworkWriter writer, T? value)
    {
        writer.WriteBoolean(value.HasValue);
        if (value.HasValue)
            underlyingTypeSerializer.Serialize(writer, value.Value);
    }

    public override T? Deserialize(NetworkReader reader) => reader.ReadBoolean() ? underlyingTypeSerializer.Deserialize(reader) : null;
}
