using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Taloran.Shared.Util;

/// <summary>Reads values from JSON objects and converts them to the requested type.</summary>
public static class JsonExtensions
{
    // Strings that look like dates stay strings.
    private static readonly JsonSerializerSettings Settings = new() { DateParseHandling = DateParseHandling.None };

    /// <summary>Parses a JSON object. Returns null if the text contains any other JSON value.</summary>
    public static JObject? ToJson(this string text) => JsonConvert.DeserializeObject<JToken>(text, Settings) as JObject;

    /// <summary>Returns the value of a key, converted to the given type. Throws if the key is missing.</summary>
    public static T? Get<T>(this JObject json, string key) => json.TryGetValue(key, out var value)
        ? value.ToObject<T>()
        : throw new KeyNotFoundException($"Key [{key}] not present on JSON");

    /// <summary>Returns the value of a key, or the default value if it is missing or null.</summary>
    public static T GetWithDefault<T>(this JObject json, string key, T defaultValue) =>
        json.TryGetValue(key, out var value) && value.Type != JTokenType.Null ? value.ToObject<T>()! : defaultValue;
}
