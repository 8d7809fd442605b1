using System.Text.Json;
using System.Text.Json.Serialization;

namespace Taloran.Backend.Web;

/// <summary>Rejects long strings in HTTP requests so that clients cannot store them. Does not check the content of cloud saves.</summary>
internal sealed class MaxLengthConverter : JsonConverter<string>
{
    private const int MaxLength = 2000;

    public override string? Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
        reader.GetString() is { Length: > MaxLength } ? throw new JsonException($"A string is longer than {MaxLength} characters.") : reader.GetString();

    public override string ReadAsPropertyName(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => Read(ref reader, type, options)!;

    public override void Write(Utf8JsonWriter writer, string value, JsonSerializerOptions options) => writer.WriteStringValue(value);

    public override void WriteAsPropertyName(Utf8JsonWriter writer, string value, JsonSerializerOptions options) => writer.WritePropertyName(value);
}
