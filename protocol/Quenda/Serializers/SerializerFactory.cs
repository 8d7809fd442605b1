using Newtonsoft.Json;

namespace Quenda;

/// <param name="settings">How plain objects are written; without them, what has no place in an object is left out.</param>
public sealed class SerializerFactory(JsonSerializerSettings? settings = null) : ISerializerFactory
{
    private readonly JsonSerializerSettings _settings = settings ?? new JsonSerializerSettings();

    public IQuendaSerializer CreateJsonSerializer() => new JsonSerializer(_settings);

    public IQuendaSerializer CreateProtobufSerializer(ProtobufSerializer.SerializationFormat format) => new ProtobufSerializer(format);
}
