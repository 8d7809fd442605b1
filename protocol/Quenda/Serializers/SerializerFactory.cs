using Newtonsoft.Json;

namespace Quenda;

/// <param name="settings">The settings for plain objects. By default, JSON values without a matching property are ignored.</param>
public sealed class SerializerFactory(JsonSerializerSettings? settings = null) : ISerializerFactory
{
    private readonly JsonSerializerSettings _settings = settings ?? new JsonSerializerSettings();

    public IQuendaSerializer CreateJsonSerializer() => new JsonSerializer(_settings);

    public IQuendaSerializer CreateProtobufSerializer(ProtobufSerializer.SerializationFormat format) => new ProtobufSerializer(format);
}
