using System.Collections.Immutable;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;
using Newtonsoft.Json.Serialization;

namespace Orvalis.Platform.Logging;

/// <summary>One record of the platform's log.</summary>
internal sealed class LogMessage(LogFields fields)
{
    public DateTime ClientTimestamp { get; init; }

    [JsonConverter(typeof(StringEnumConverter), typeof(UpperCaseNamingStrategy))]
    public PlatformLogLevel Level { get; init; }

    public string Filename { get; init; } = "";

    public int LineNumber { get; init; }

    public string FunctionName { get; init; } = "";

    public ImmutableSortedDictionary<string, object?> Metadata => fields.Current;

    public string? ErrorMessage { get; init; }

    public string? StackTrace { get; init; }

    public string Message { get; init; } = "";
}

/// <summary>The fields of all records; a record shows them as they are when it is written out.</summary>
internal sealed class LogFields
{
    private ImmutableSortedDictionary<string, object?> _current = ImmutableSortedDictionary.Create<string, object?>(StringComparer.Ordinal);

    public ImmutableSortedDictionary<string, object?> Current => _current;

    public void Set(IEnumerable<KeyValuePair<string, object?>> fields) => ImmutableInterlocked.Update(ref _current, static (current, added) => current.SetItems(added), fields);
}

internal sealed class UpperCaseNamingStrategy : NamingStrategy
{
    protected override string ResolvePropertyName(string name) => name.ToUpperInvariant();
}
