using Newtonsoft.Json;

namespace Orvalis.Platform.Persistence;

/// <summary>
/// Lenient parsing of the game's own data within a response. Another version of the game may have written it, so missing
/// values keep their defaults.
/// </summary>
internal sealed class LenientJsonConverter : JsonConverter
{
    public override bool CanWrite => false;

    public override bool CanConvert(Type objectType) => true;

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) =>
        PlatformJson.Reader.Deserialize(reader, objectType);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();
}
