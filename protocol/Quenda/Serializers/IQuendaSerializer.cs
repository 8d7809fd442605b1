namespace Quenda;

/// <summary>Turns what is sent into bytes and back.</summary>
public interface IQuendaSerializer
{
    byte[] Encode(object? value);

    T Decode<T>(byte[] data);
}

/// <summary>Makes the serializers of a client.</summary>
public interface ISerializerFactory
{
    IQuendaSerializer CreateJsonSerializer();

    IQuendaSerializer CreateProtobufSerializer(ProtobufSerializer.SerializationFormat format);
}
