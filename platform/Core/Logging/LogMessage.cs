using System.Collections.Immutable;
using Engine.Loop;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;

namespace Orvalis.Platform.Logging;

internal sealed class LogMessage(LogFields fields)
{
    public DateTime ClientTimestamp { get; init; }

    [JsonConverter(typeof(StringEnumConverter), typeof(UpperCaseNamingStrategy))]
    public PlatformLogLevel Level { get; init; }

    public string Filename { get; init; } = "";

    public int LineNumber { get; init; }

    public string FunctionName { get; init; } = "";

    public ImmutableSortedDictionary<string, JToken?> Metadata => fields.Current;

    public string? ErrorMessage { get; init; }

    public string? StackTrace { get; init; }

    public string Message { get; init; } = "";
}

/// <summary>The fields that all records share. Each record includes their values at the time when it is serialised.</summary>
internal sealed class LogFields
{
    private ImmutableSortedDictionary<string, JToken?> _current = ImmutableSortedDictionary.Create<string, JToken?>(StringComparer.Ordinal);

    public ImmutableSortedDictionary<string, JToken?> Current => _current;

    public void Set(IEnumerable<KeyValuePair<string, object?>> fields)
    {
        var written = fields.Select(static field => KeyValuePair.Create(field.Key, ToJson(field.Value))).ToList();
        ImmutableInterlocked.Update(ref _current, static (current, added) => current.SetItems(added), written);
    }

    /// <summary>
    /// Converts a value to JSON. A value that cannot be serialised, such as a stream or an object that contains itself, becomes
    /// plain text, because one field must not prevent all logging.
    /// </summary>
    private static JToken? ToJson(object? value)
    {
        try
        {
            if (value == null)
                return null;
            using var writer = new DepthLimitedJsonWriter();
            JsonSerializer.CreateDefault().Serialize(writer, value);
            return writer.Token;
        }
        catch (Exception)
        {
            return new Func<string?>(value!.ToString).Ask(value.GetType().Name);
        }
    }
}

/// <summary>
/// Limits the depth of a value. Without a limit, a property that always returns a new object of its own type would cause a stack
/// overflow.
/// </summary>
internal sealed class DepthLimitedJsonWriter : JTokenWriter
{
    private const int MaxDepth = 10;

    private int _depth;

    public override void WriteStartObject()
    {
        if (++_depth > MaxDepth)
            throw new JsonWriterException("The value is nested too deeply.");
        base.WriteStartObject();
    }

    public override void WriteEndObject()
    {
        _depth--;
        base.WriteEndObject();
    }
}

internal sealed class UpperCaseNamingStrategy : NamingStrategy
{
    protected override string ResolvePropertyName(string name) => name.ToUpperInvariant();
}
