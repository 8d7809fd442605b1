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
/// Tells contents apart whose battles differ. Neither looks and names count nor how the files are written and sorted: the
/// order of keys, 1.0 for 1, comments and white space. The order of lists and of a template's parts does.
/// </summary>
internal static class BattleChecksum
{
    private static readonly char[] Separators = [' ', ',', '\n', '\r', '\t'];

    // What players see and read, and nothing fights by.
    private static readonly string[] DisplayKeys = ["cardName", "cardDescription", "title", "skin"];

    public static string Compute(string folder)
    {
        var parts = ContentLibrary.ListFiles(folder, "battle").SelectMany(static file => file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) ? ReadTemplates(file) : ReadData(file));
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

    /// <summary>An element as its name, its attributes, its text and what is in it.</summary>
    private static JArray ToJson(XElement element) => new(
        element.Name.LocalName,
        new JObject(element.Attributes().Select(static attribute => new JProperty(attribute.Name.LocalName, SplitValues(attribute.Value)))),
        SplitValues(string.Concat(element.Nodes().OfType<XText>().Select(static text => text.Value))),
        new JArray(element.Elements().Select(ToJson)));

    /// <summary>Templates write numbers and lists as text.</summary>
    private static JArray SplitValues(string text) => new(text.Split(Separators, StringSplitOptions.RemoveEmptyEntries).Select(NormaliseNumber));

    /// <summary>Canonical JSON: the same text for all that the game reads alike.</summary>
    private static string ToCanonicalJson(JToken token) => token switch
    {
        JObject fields => $"{{{string.Join(',', fields.Properties().Select(static field => $"{JsonConvert.ToString(field.Name.ToLowerInvariant())}:{ToCanonicalJson(field.Value)}").Order(StringComparer.Ordinal))}}}",
        JArray items => $"[{string.Join(',', items.Select(ToCanonicalJson))}]",
        JValue { Type: JTokenType.Integer or JTokenType.Float } number => NormaliseNumber(number.ToString(CultureInfo.InvariantCulture)),
        _ => token.ToString(Formatting.None),
    };

    /// <summary>A number without zeros at its end or an exponent; any other text as it is.</summary>
    private static string NormaliseNumber(string text) =>
        decimal.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) ? number.ToString("0.#############################", CultureInfo.InvariantCulture) : text;
}
