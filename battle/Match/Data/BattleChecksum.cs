using System.Globalization;
using System.IO;
using System.Security.Cryptography;
using System.Text;
using System.Xml.Linq;
using Engine.Content;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Taloran.Shared.Game.Data;

/// <summary>
/// Computes a checksum of everything that affects battles. It ignores appearance, display names and formatting, such as white
/// space or the order of keys. The order of list items and of a template's elements matters.
/// </summary>
internal static class BattleChecksum
{
    private static readonly char[] Separators = [' ', ',', '\n', '\r', '\t'];

    // Display-only keys, which the checksum ignores.
    private static readonly string[] DisplayKeys = ["cardName", "cardDescription", "title", "skin"];

    public static string Compute(string folder)
    {
        var parts = ContentLibrary.ListFiles(folder, "battle")
            .SelectMany(static file => file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) ? ReadTemplates(file) : ReadData(file));
        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join('\n', parts.Order(StringComparer.Ordinal)))));
    }

    private static IEnumerable<string> ReadData(string file)
    {
        var content = JToken.Parse(File.ReadAllText(file));
        foreach (var group in (content is JArray array ? array.AsEnumerable() : [content]).Cast<JObject>())
        {
            var type = (string?)group["type"];
            foreach (var entry in group.Properties().Where(entry => entry.Name != "type" && type != nameof(MapSkinData)))
            {
                foreach (var key in DisplayKeys)
                    ((JObject)entry.Value).Property(key, StringComparison.OrdinalIgnoreCase)?.Remove();
                yield return $"{type} {entry.Name} {ToCanonicalJson(entry.Value)}";
            }
        }
    }

    private static IEnumerable<string> ReadTemplates(string file)
    {
        var root = XElement.Parse(File.ReadAllText(file));
        return (root.Name == "Templates" ? root.Elements() : [root]).Select(static template => ToCanonicalJson(ToJson(template)));
    }

    /// <summary>Converts an element to an array of its name, attributes, text and child elements.</summary>
    private static JArray ToJson(XElement element) => new(
        element.Name.LocalName,
        new JObject(element.Attributes().Select(static attribute => new JProperty(attribute.Name.LocalName, SplitValues(attribute.Value)))),
        SplitValues(string.Concat(element.Nodes().OfType<XText>().Select(static text => text.Value))),
        new JArray(element.Elements().Select(ToJson)));

    /// <summary>Splits a string into its values because numbers and lists in templates are strings.</summary>
    private static JArray SplitValues(string text) => new(text.Split(Separators, StringSplitOptions.RemoveEmptyEntries).Select(NormaliseNumber));

    /// <summary>Returns canonical JSON, with keys sorted and in lower case, and numbers in their shortest form.</summary>
    private static string ToCanonicalJson(JToken token) => token switch
    {
        JObject fields => $"{{{string.Join(',', fields.Properties().Select(WriteField).Order(StringComparer.Ordinal))}}}",
        JArray items => $"[{string.Join(',', items.Select(ToCanonicalJson))}]",
        JValue { Type: JTokenType.Integer or JTokenType.Float } number => NormaliseNumber(number.ToString(CultureInfo.InvariantCulture)),
        _ => token.ToString(Formatting.None),
    };

    private static string WriteField(JProperty field) => $"{JsonConvert.ToString(field.Name.ToLowerInvariant())}:{ToCanonicalJson(field.Value)}";

    /// <summary>Returns a number without trailing zeros or an exponent, and any other string unchanged.</summary>
    private static string NormaliseNumber(string text) =>
        decimal.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number)
            ? number.ToString("0.#############################", CultureInfo.InvariantCulture)
            : text;
}
