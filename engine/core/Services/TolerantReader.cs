using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;
using ErrorEventArgs = Newtonsoft.Json.Serialization.ErrorEventArgs;

namespace Engine.Services;

/// <summary>
/// Reads JSON that nobody here can vouch for: settings from afar, and files that another version or a failing disk has
/// left. What makes no sense costs only itself: a property keeps its default, a list loses the entry.
/// </summary>
public static class TolerantReader
{
    private static readonly TolerantContractResolver Contracts = new();

    private static readonly JsonSerializerSettings Settings = new() { ContractResolver = Contracts, DateParseHandling = DateParseHandling.None, NullValueHandling = NullValueHandling.Ignore, Error = SkipValue };

    private static readonly JsonSerializer Serializer = JsonSerializer.Create(Settings);

    /// <summary>The document as an object, or the type's default when it is empty or null.</summary>
    /// <exception cref="JsonException">It is no such document at all.</exception>
    public static T? Read<T>(string text) => Read(text, typeof(T)) is T content ? content : default;

    /// <inheritdoc cref="Read{T}(string)"/>
    public static T? Read<T>(JToken document) => document.ToObject<T>(Serializer);

    /// <summary>The document as a type that is known only at run time, or null when it is empty or null.</summary>
    /// <exception cref="JsonException">It is no such document at all.</exception>
    public static object? Read(string text, Type type) =>
        string.IsNullOrWhiteSpace(text) || JsonConvert.DeserializeObject<JToken>(text, Settings) is not { } document ? null : document.ToObject(type, Serializer);

    /// <summary>Goes on behind a value that cannot be read, unless a constructor asks for it: then there is no default to fall back on.</summary>
    private static void SkipValue(object? sender, ErrorEventArgs args) =>
        args.ErrorContext.Handled = args.CurrentObject is { } unfinished && Contracts.ResolveContract(unfinished.GetType()) is not JsonObjectContract { CreatorParameters.Count: > 0 };

    /// <summary>Lets no entry of a list or dictionary be null.</summary>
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
