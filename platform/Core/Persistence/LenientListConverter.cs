using Logging;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Orvalis.Platform.Persistence;

/// <summary>Reads a list entry by entry and skips invalid ones so that the others are not lost.</summary>
internal sealed class LenientListConverter<T> : JsonConverter<IReadOnlyList<T>> where T : class
{
    public override bool CanWrite => false;

    public override IReadOnlyList<T>? ReadJson(
        JsonReader reader,
        Type objectType,
        IReadOnlyList<T>? existingValue,
        bool hasExistingValue,
        JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null)
            return null;
        var entries = new List<T>();
        foreach (var token in JArray.Load(reader))
        {
            try
            {
                if (token.ToObject<T>(serializer) is { } entry)
                    entries.Add(entry);
            }
            catch (JsonException error)
            {
                Log.Current.Write(LogKind.Warning, $"Skipped an invalid {typeof(T).Name}: {error.Message}");
            }
        }
        return entries;
    }

    public override void WriteJson(JsonWriter writer, IReadOnlyList<T>? value, JsonSerializer serializer) => throw new NotSupportedException();
}
