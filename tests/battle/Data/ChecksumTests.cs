using System.IO;
using Taloran.Shared.Game.Data;

namespace Taloran.Battle.Tests.Data;

public sealed class ChecksumTests : IDisposable
{
    private const string Map = """
        { "type": "MapData",
          "willow_bend": { "title": "Willow Bend", "arena": 1, "skin": "fords" } }
        """;

    private const string Troop = """
        <Templates>
          <Template name="Troop"><Agent radius="0.2" /></Template>
        </Templates>
        """;

    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    [Theory]
    [InlineData("\n", "\r\n", true)]
    [InlineData("  ", "\t", true)]
    [InlineData("<Agent", "<!-- thin --><Agent", true)]
    [InlineData("\"Willow Bend\"", "\"Willow Bow\"", true)]
    [InlineData("\"arena\": 1", "\"arena\": 2", false)]
    [InlineData("0.2", "0.3", false)]
    public void Contents_differ_when_their_battles_do(string text, string other, bool same)
    {
        var former = Compute("a", "b", static text => text);

        Assert.Equal(same, former == Compute("z", "y", file => file.Replace(text, other)));
    }

    private string Compute(string map, string troop, Func<string, string> edit)
    {
        foreach (var (path, text) in new[] { ($"data/battle/{map}.json", Map), ($"templates/battle/{troop}.xml", Troop) })
        {
            var folder = Path.GetDirectoryName(Path.Combine(_folder, path))!;
            if (Directory.Exists(folder))
                Directory.Delete(folder, true);
            Directory.CreateDirectory(folder);
            File.WriteAllText(Path.Combine(_folder, path), edit(text));
        }
        return BattleChecksum.Compute(_folder);
    }
}
