using System.IO;
using System.Security.Cryptography;
using System.Text;
using System.Xml.Linq;
using Engine.Content;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Taloran.Shared.Game.Data;

/// <summary>Tells contents apart whose battles differ. Neither looks and names count nor how the files are written and sorted.</summary>
internal static class BattleChecksum
{
    // What players see and read, and nothing fights by.
    private static readonly string[] Looks = ["cardName", "cardDescription", "title", "skin"];

    public static string Compute(string folder)
    {
        var parts = ContentLibrary.ListFiles(folder, "battle").SelectMany(static file => file.EndsWith(".xml", StringComparison.OrdinalIgnoreCase) ? ReadTemplates(file) : ReadData(file));
        return Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(string.Join('\n', parts.Order(StringComparer.Ordinal)))));
    }

    private static IEnumerable<string> ReadData(string file)
    {
        var content = JToken.Parse(File.ReadAllText(file));
        foreach (var group in (content is JArray several ? several.AsEnumerable() : [content]).Cast<JObject>())
        {
            var type = (string?)group["type"];
            foreach (var entry in group.Properties().Where(entry => entry.Name != "type" && type != nameof(MapSkinData)))
            {
                foreach (var look in Looks)
                    ((JObject)entry.Value).Remove(look);
                yield return $"{type} {entry.ToString(Formatting.None)}";
            }
        }
    }

    private static IEnumerable<string> ReadTemplates(string file)
    {
        var root = XElement.Parse(File.ReadAllText(file));
        root.DescendantNodes().OfType<XComment>().Remove();
        return (root.Name == "Templates" ? root.Elements() : [root]).Select(static template => template.ToString(SaveOptions.DisableFormatting));
    }
}
