using Newtonsoft.Json;

namespace Quenda;

/// <param name="settings">How plain objects are written; without them, what has no place in an object is an error.</param>
public sealed class SerializerFactory(JsonSerializerSettings? settings = null) : ISerializerFactory
{
    public IQuendaSerializer CreateJsonSerializer() => new JsonSerializer(settings);

    public IQuendaSerializer CreateProtobufSerializer(ProtobufSerializer.SerializationFormat format) => new ProtobufSerializer(format);
}
