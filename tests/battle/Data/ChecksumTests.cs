/*
 * Checks which edits to battle content alter the checksum and which leave it alone. Each row
 * computes it twice over the same temporary folder, first from the untouched map and troop texts
 * and then from texts with one replacement. The second call also uses other file names, so these
 * must not count either.
 */
using System.IO;
using Taloran.Shared.Game.Data;

namespace Taloran.Battle.Tests.Data;

public sealed class ChecksumTests : IDisposable
{
    private const string Map = """
        { "type": "MapData",
          "willow_bend": { "title": "Willow Bend", "arena": 1, "skin": "fords", "nodes": [{ "id": 7, "x": 0.25 }, { "id": 8, "x": 1200 }] } }
        """;

    private const string Troop = """
        <Templates>
          <Template name="Troop"><Agent radius="0.2" offset="0 1 0" /><Body /></Template>
        </Templates>
        """;

    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    /// <summary>
    /// Whitespace, comments, title, skin, key order and number notation must not matter, while
    /// arena, ids, radius, offset, the order of nodes or elements and their nesting must. The
    /// replacement runs on both texts, and a text found in neither changes nothing, so it has to
    /// match the constants exactly.
    /// </summary>
    [Theory]
    [InlineData("\n", "\r\n", true)]
    [InlineData("  ", "\t", true)]
    [InlineData("<Agent", "<!-- thin --><Agent", true)]
    [InlineData("\"Willow Bend\"", "\"Willow Bow\"", true)]
    [InlineData("\"arena\": 1, \"skin\": \"fords\"", "\"Skin\": \"hills\", \"arena\": 1.0", true)]
    [InlineData("\"id\": 7, \"x\": 0.25", "\"x\": 25.0e-2, \"id\": 7", true)]
    [InlineData("1200", "1.2E3", true)]
    [InlineData("radius=\"0.2\" offset=\"0 1 0\" /", "offset='0, 1.0, 0'\n radius='.20'></Agent", true)]
    [InlineData("\"arena\": 1", "\"arena\": 2", false)]
    [InlineData("\"arena\": 1", "\"arena\": 10", false)]
    [InlineData("{ \"id\": 7, \"x\": 0.25 }, { \"id\": 8, \"x\": 1200 }", "{ \"id\": 8, \"x\": 1200 }, { \"id\": 7, \"x\": 0.25 }", false)]
    [InlineData("\"id\": 7, \"x\": 0.25 }, { \"id\": 8", "\"id\": 8, \"x\": 0.25 }, { \"id\": 7", false)]
    [InlineData("radius=\"0.2\"", "radius=\"0.3\"", false)]
    [InlineData("0 1 0", "1 0 0", false)]
    [InlineData("<Agent radius=\"0.2\" offset=\"0 1 0\" /><Body />", "<Body /><Agent radius=\"0.2\" offset=\"0 1 0\" />", false)]
    [InlineData("<Agent radius=\"0.2\" offset=\"0 1 0\" /><Body />", "<Agent radius=\"0.2\" offset=\"0 1 0\"><Body /></Agent>", false)]
    public void Content_checksum_changes_only_with_data_that_affects_battles(string text, string other, bool same)
    {
        var original = Compute("a", "b", static text => text);

        // For example, 1200 and 1.2E3 are the same number and expect equal checksums, whereas
        // arena 1 and arena 10 expect different ones.
        Assert.Equal(same, original == Compute("z", "y", file => file.Replace(text, other)));
    }

    private string Compute(string map, string troop, Func<string, string> edit)
    {
        foreach (var (path, text) in new[] { ($"data/battle/{map}.json", Map), ($"templates/battle/{troop}.xml", Troop) })
        {
            var folder = Path.GetDirectoryName(Path.Combine(_folder, path))!;
            // Without this the second call would leave a.json next to z.json and b.xml next to
            // y.xml. Map and troop have separate folders, so writing one does not delete the
            // other.
            if (Directory.Exists(folder))
                Directory.Delete(folder, true);
            Directory.CreateDirectory(folder);
            File.WriteAllText(Path.Combine(_folder, path), edit(text));
        }
        return BattleChecksum.Compute(_folder);
    }
}
