using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;
using ErrorEventArgs = Newtonsoft.Json.Serialization.ErrorEventArgs;

namespace Engine.Services;

/// <summary>
/// Reads JSON that may contain invalid values: settings from a server, and files from another version or a failing disk. Invalid
/// values are skipped: a property keeps its default, and a list loses the entry.
/// </summary>
public static class TolerantReader
{
    private static readonly TolerantContractResolver Contracts = new();

    private static readonly JsonSerializerSettings Settings = new()
    {
        ContractResolver = Contracts,
        DateParseHandling = DateParseHandling.None,
        NullValueHandling = NullValueHandling.Ignore,
        Error = SkipValue,
    };

    private static readonly JsonSerializer Serializer = JsonSerializer.Create(Settings);

    /// <summary>Converts a document to an object. Returns the type's default if the document is empty or null.</summary>
    /// <exception cref="JsonException">The document as a whole is invalid.</exception>
    public static T? Read<T>(string text) => Read(text, typeof(T)) is T content ? content : default;

    /// <inheritdoc cref="Read{T}(string)"/>
    public static T? Read<T>(JToken document) => document.ToObject<T>(Serializer);

    /// <summary>Converts a document to a type that is only known at run time. Returns null if the document is empty or null.</summary>
    /// <exception cref="JsonException">The document as a whole is invalid.</exception>
    public static object? Read(string text, Type type) =>
        string.IsNullOrWhiteSpace(text) || JsonConvert.DeserializeObject<JToken>(text, Settings) is not { } document
            ? null
            : document.ToObject(type, Serializer);

    /// <summary>Skips a value that cannot be read. If its object has a constructor with parameters, the whole object is skipped.</summary>
    private static void SkipValue(object? sender, ErrorEventArgs args) =>
        args.ErrorContext.Handled = args.CurrentObject is { } unfinished
            && Contracts.ResolveContract(unfinished.GetType()) is not JsonObjectContract { CreatorParameters.Count: > 0 };

    /// <summary>Rejects null in all lists and dictionaries.</summary>
    private sealed class TolerantContractResolver : StrictContractResolver
    {
        protected override JsonArrayContract CreateArrayContract(Type objectType)
        {
            var contract = base.CreateArrayContract(objectType);
            contract.ItemConverter = new NonNullConverter();
            return contract;
        }

        protected override JsonDictionaryContract CreateDictionaryContract(Type objectType)
        {
            var contract = base.CreateDictionaryContract(objectType);
            contract.ItemConverter = new NonNullConverter();
            return contract;
        }
    }
}
