using System.Text;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;
using Newtonsoft.Json;
using Protos.V1;

namespace Orvalis.Platform.Metagame.Hooks;

/// <summary>Serialises the results of hooks and deserialises their parameters.</summary>
public interface IHookSerializer
{
    /// <summary>The name of the format in error messages.</summary>
    string Label { get; }

    byte[] Marshal(IReadOnlyList<object> values);

    /// <summary>Returns the first value of the given type in a payload, or null.</summary>
    object? Unmarshal(byte[] payload, System.Type type);
}

/// <summary>Serialises values as a list of JSON documents.</summary>
public sealed class HookJSONSerializer : IHookSerializer
{
    private static readonly JsonSerializerSettings Strict = new() { MissingMemberHandling = MissingMemberHandling.Error };

    // Includes default values because an empty JSON object would match every type.
    private static readonly JsonFormatter Formatter = new(JsonFormatter.Settings.Default.WithFormatDefaultValues(true));

    public string Label => "JSON";

    public byte[] Marshal(IReadOnlyList<object> values) =>
        Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(values.Select(static value =>
            value is IMessage message ? Formatter.Format(message) : JsonConvert.SerializeObject(value))));

    public object? Unmarshal(byte[] payload, System.Type type) =>
        JsonConvert.DeserializeObject<string[]>(Encoding.UTF8.GetString(payload))
            ?.Select(text => Read(text, type))
            .FirstOrDefault(static value => value != null);

    private static object? Read(string text, System.Type type)
    {
        try
        {
            return typeof(IMessage).IsAssignableFrom(type)
                ? JsonParser.Default.Parse(text, ((IMessage)Activator.CreateInstance(type)!).Descriptor)
                : JsonConvert.DeserializeObject(text, type, Strict);
        }
        catch (Exception error) when (error is JsonException or InvalidProtocolBufferException)
        {
            return null;
        }
    }
}

/// <summary>Packs Protobuf messages into a single one.</summary>
public sealed class HookProtobufSerializer : IHookSerializer
{
    public string Label => "Protobuf";

    public byte[] Marshal(IReadOnlyList<object> values) =>
        new Intermediate { Values = { values.Select(static value => Any.Pack((IMessage)value)) } }.ToByteArray();

    public object? Unmarshal(byte[] payload, System.Type type)
    {
        var values = Intermediate.Parser.ParseFrom(payload).Values;
        if (!typeof(IMessage).IsAssignableFrom(type))
            return null;
        var descriptor = ((IMessage)Activator.CreateInstance(type)!).Descriptor;
        return values.FirstOrDefault(value => value.Is(descriptor)) is { } found ? descriptor.Parser.ParseFrom(found.Value) : null;
    }
}
