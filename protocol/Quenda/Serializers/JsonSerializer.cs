using System.Text;
using Newtonsoft.Json;

namespace Quenda;

/// <summary>Serialises plain objects as JSON.</summary>
/// <param name="settings">By default, JSON values without a matching property cause an error.</param>
public sealed class JsonSerializer(JsonSerializerSettings? settings = null) : IQuendaSerializer
{
    private readonly JsonSerializerSettings _settings = settings ?? new JsonSerializerSettings { MissingMemberHandling = MissingMemberHandling.Error };

    public byte[] Encode(object? value) => Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(value, _settings));

    public T Decode<T>(byte[] data) => JsonConvert.DeserializeObject<T>(Encoding.UTF8.GetString(data), _settings)!;
}
