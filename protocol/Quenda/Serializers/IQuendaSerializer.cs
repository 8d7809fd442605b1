namespace Quenda;

/// <summary>Serialises the bodies of messages.</summary>
public interface IQuendaSerializer
{
    byte[] Encode(object? value);

    T Decode<T>(byte[] data);
}

/// <summary>Creates the serialisers of a client.</summary>
public interface ISerializerFactory
{
    IQuendaSerializer CreateJsonSerializer();

    IQuendaSerializer CreateProtobufSerializer(ProtobufSerializer.SerializationFormat format);
}
