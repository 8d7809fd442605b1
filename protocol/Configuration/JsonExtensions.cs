using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Taloran.Shared.Util;

/// <summary>Typed reads from JSON objects, whose numbers arrive in whatever type the reader chose.</summary>
public static class JsonExtensions
{
    // Texts that look like dates stay texts.
    private static readonly JsonSerializerSettings Settings = new() { DateParseHandling = DateParseHandling.None };

    /// <summary>The parsed text when it is a JSON object, else null.</summary>
    public static JObject? ToJson(this string text) => JsonConvert.DeserializeObject<JToken>(text, Settings) as JObject;

    /// <summary>The value of a key that must be there, converted to the type asked for.</summary>
    public static T? Get<T>(this JObject json, string key) => json.TryGetValue(key, out var value)
        ? value.ToObject<T>()
        : throw new KeyNotFoundException($"Key [{key}] not present on JSON");

    /// <summary>The value of a key, or the default when it is missing or null.</summary>
    public static T GetWithDefault<T>(this JObject json, string key, T defaultValue) =>
        json.TryGetValue(key, out var value) && value.Type != JTokenType.Null ? value.ToObject<T>()! : defaultValue;
}
