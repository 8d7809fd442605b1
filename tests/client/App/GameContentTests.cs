using System.Text.RegularExpressions;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Taloran.Client.App;
using Taloran.Client.Data;

namespace Taloran.Client.Tests;

/// <summary>Authors make mistakes in every file: each time the program stops with one sentence that names the place.</summary>
public sealed partial class GameContentTests : IDisposable
{
    private static readonly string[] Written = ["data", "templates", "metagame"];

    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public GameContentTests()
    {
        foreach (var folder in Directory.EnumerateDirectories(ContentFolder.Path).Select(Path.GetFileName).Except(Written))
            Directory.CreateSymbolicLink(Path.Combine(_folder, folder!), Path.Combine(ContentFolder.Path, folder!));
        foreach (var document in Documents)
        {
            var copy = Path.Combine(_folder, document);
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(Path.Combine(ContentFolder.Path, document), copy);
        }
    }

    private static IEnumerable<string> Documents => Written.SelectMany(static folder => Directory.EnumerateFiles(Path.Combine(ContentFolder.Path, folder), "*", SearchOption.AllDirectories))
        .Select(static file => Path.GetRelativePath(ContentFolder.Path, file)).Where(static file => !file.Contains("sandbox"));

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void What_the_game_ships_with_is_whole()
    {
        GameContent.Load(_folder, [], out var gaps);

        Assert.Empty(gaps);
    }

    [Fact]
    public void A_slip_in_any_document_is_named_with_its_line()
    {
        foreach (var document in Documents)
        {
            var text = File.ReadAllText(Path.Combine(_folder, document));
            foreach (var slip in document.EndsWith(".xml") ? new[] { MissingQuote(), MisspelledKey() } : [MissingComma(), MisspelledKey()])
            {
                // The last one in a file is the furthest from everything that is checked first.
                var broken = slip.Match(text);
                File.WriteAllText(Path.Combine(_folder, document), text.Remove(broken.Groups[1].Index, broken.Groups[1].Length));
                Assert.Matches($"^[^ ]+:[0-9]+: ", Load() ?? $"{document} without {broken} was taken.");
            }
            File.WriteAllText(Path.Combine(_folder, document), text);
        }
    }

    [Fact]
    public void A_forgotten_file_is_missed()
    {
        foreach (var document in Documents)
        {
            var path = Path.Combine(_folder, document);
            File.Move(path, path + "_");
            Assert.True(Load() != null, $"Nobody missed {document}.");
            File.Move(path + "_", path);
        }
    }

    [Theory]
    [InlineData("data/battle/troops/archer.json", """ "speed": [\d.]+""", """ "speed": 0""", "'ArcherTroopData', key 'baseAttributes.speed': 0 is not between 0.1 and 100.")]
    [InlineData("data/battle/troops/archer.json", """ "amount": \d+""", """ "amount": 0""", "'ArcherBarrackData', key 'cost.amount': must be above 0.")]
    [InlineData("data/battle/troops/archer.json", """ "attackingRange": [\d.]+""", """ "attackingRange": 50""", "50 is further than the")]
    [InlineData("data/battle/maps.json", "\"TerrainData\"", "\"TerainData\"", "key 'terrain': there is no TerrainData 'TerainData'.")]
    [InlineData("metagame/collection.json", """ "archer": { "rarity": 0 }""", """ "archer": { "rarity": 1 }""", "key 'cards.archer.rarity': is 1, Rare, but the card itself is Common.")]
    [InlineData("metagame/reward.json", "\"archer\"", "\"archr\"", ": there is no CardData 'archr'.")]
    [InlineData("metagame/store.json", """ "type": "great" """, """ "type": "grand" """, "items[0].chest.type': the first arena in metagame/reward.json has no chest 'grand'.")]
    [InlineData("metagame/store.json", """{ "soft": 0, "hard": \d+ }""", """{ "soft": 60, "hard": 0 }""", "prices[0]': must be in gems")]
    [InlineData("metagame/store.json", "coins_vault", "coins_wagon", "key 'direct.coins_wagon': data/client/orders.json has no order 'coins_wagon'.")]
    [InlineData("data/client/chests.json", "silver", "iron", "chests.silver': data/client/chests.json has no chest 'silver'.")]
    public void What_would_fail_only_in_some_arena_or_on_some_day_is_refused_at_the_start(string document, string sound, string broken, string message)
    {
        var path = Path.Combine(_folder, document);
        var text = File.ReadAllText(path);
        var place = Regex.Match(text, sound);
        Assert.True(place.Success, sound);
        File.WriteAllText(path, text.Remove(place.Index, place.Length).Insert(place.Index, broken));

        var found = Load() ?? "";
        Assert.Contains(message, found);
        Assert.StartsWith(found.StartsWith(document, StringComparison.Ordinal) ? $"{document}:{text.AsSpan(0, place.Index).Count('\n') + 1}: " : "metagame/", found);
    }

    [Fact]
    public void What_is_not_drawn_or_played_yet_is_named_and_replaced()
    {
        var troop = File.ReadAllText(Path.Combine(_folder, "data/battle/troops/swordsman.json"));
        File.WriteAllText(Path.Combine(_folder, "data/battle/troops/torchbearer.json"), troop.Replace("Swordsman", "Torchbearer").Replace("swordsman", "torchbearer"));
        File.WriteAllText(Path.Combine(_folder, "data/client/more-chests.json"), """{ "type": "ChestData", "bone": {} }""");

        var library = GameContent.Load(_folder, [], out var gaps);

        Assert.Equal(library.Find<Sprite>("chest_tutorial"), library.Get<ChestData>("bone").Picture);
        Assert.Contains(gaps, static gap => gap.Contains("'card_torchbearer'"));
        Assert.Contains(gaps, static gap => gap.Contains("there is no Clip whose name begins with 'torchbearer_'; 'swordsman' stands in for it."));
    }

    private string? Load()
    {
        try
        {
            GameContent.Load(_folder, [], out _);
            return null;
        }
        catch (ContentException error)
        {
            return error.Message;
        }
    }

    [GeneratedRegex("""(,)\s*["{\[]""", RegexOptions.RightToLeft)]
    private static partial Regex MissingComma();

    [GeneratedRegex("""(")[ />]""", RegexOptions.RightToLeft)]
    private static partial Regex MissingQuote();

    [GeneratedRegex("""(?<=[ "])(\w)\w+"?[=:] ?["{\[\d]""", RegexOptions.RightToLeft)]
    private static partial Regex MisspelledKey();
}
