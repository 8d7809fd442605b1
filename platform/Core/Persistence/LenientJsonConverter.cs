using Newtonsoft.Json;

namespace Orvalis.Platform.Persistence;

/// <summary>
/// Lenient parsing of what in an answer is the game's own. Another version of the game may have written it, so
/// whatever is missing there keeps its default.
/// </summary>
internal sealed class LenientJsonConverter : JsonConverter
{
    public override bool CanWrite => false;

    public override bool CanConvert(Type objectType) => true;

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer) => PlatformJson.Reader.Deserialize(reader, objectType);

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();
}
