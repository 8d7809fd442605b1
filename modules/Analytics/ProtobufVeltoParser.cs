/*
 * Walks a message's fields by reflection in the order of their numbers. Fields leaves out default
 * values, and Write turns each remaining value into text, going back to Fields for nested
 * messages. Top-level strings stay bare, while those inside lists, maps and nested messages get
 * quotes as in JSON; the quoted flag carries this difference.
 */
using System.Collections;
using System.Globalization;
using Google.Protobuf;
using Google.Protobuf.Reflection;
using Google.Protobuf.WellKnownTypes;

namespace Qel.Modules;

/// <summary>Converts Protobuf messages to analytics events. Fields become parameters unless they have their default values.</summary>
public static class ProtobufVeltoParser
{
    public static string GetProtoName(IMessage? message) => message?.Descriptor.FullName ?? "";

    public static Dictionary<string, string> ToStringMap(IMessage? message) =>
        message == null ? [] : Fields(message, quoted: false).ToDictionary(static f => f.Name, static f => f.Text);

    private static IEnumerable<(string Name, string Text)> Fields(IMessage message, bool quoted) =>
        from field in message.Descriptor.Fields.InFieldNumberOrder()
        let value = field.Accessor.GetValue(message)
        where value != null && !IsDefaultValue(value)
        let text = Write(value, field, quoted)
        where text.Length > 0
        select (field.Name, text);

    /// <summary>
    /// A nested message counts as set even if it has no content. Numbers, booleans and enums are
    /// compared with a new value of their type, so a field that was explicitly set to 0 or false is
    /// left out too.
    /// </summary>
    private static bool IsDefaultValue(object value) => value switch
    {
        IMessage => false,
        string text => text.Length == 0,
        ByteString bytes => bytes.IsEmpty,
        ICollection collection => collection.Count == 0,
        _ => value.Equals(Activator.CreateInstance(value.GetType())),
    };

    /// <summary>
    /// Timestamp and Struct must come before IMessage, which they also implement. Map keys are
    /// written bare because WriteObject adds their quotes. An enum's Protobuf name needs the
    /// field's descriptor, so enums in lists and maps use their C# names. For example, a list of
    /// the strings a and b becomes ["a","b"], and a nested message whose field id is 5 becomes
    /// {"id":5}.
    /// </summary>
    private static string Write(object? value, FieldDescriptor? field, bool quoted) => value switch
    {
        null => "",
        IDictionary map => WriteObject(map.Keys.Cast<object>().Select(key => (Write(key, null, quoted: false), Write(map[key], null, quoted: true)))),
        IList list => $"[{string.Join(',', list.Cast<object>().Select(static element => Write(element, null, quoted: true)))}]",
        bool flag => flag ? "true" : "false",
        ByteString bytes => Quote(bytes.ToBase64(), quoted),
        string text => Quote(text, quoted),
        System.Enum member => Quote(
            field?.EnumType.FindValueByNumber(Convert.ToInt32(member, CultureInfo.InvariantCulture))?.Name ?? member.ToString(),
            quoted),
        Timestamp time => Quote(JsonFormatter.Default.Format(time).Trim('"'), quoted),
        Struct free => JsonFormatter.Default.Format(free),
        IMessage nested => WriteObject(Fields(nested, quoted: true)),
        _ => Convert.ToString(value, CultureInfo.InvariantCulture)!,
    };

    private static string Quote(string text, bool quoted) => quoted ? $"\"{text}\"" : text;

    private static string WriteObject(IEnumerable<(string Name, string Text)> entries) =>
        $"{{{string.Join(',', entries.Select(static e => $"\"{e.Name}\":{e.Text}"))}}}";
}
