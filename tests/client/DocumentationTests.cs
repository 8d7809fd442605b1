using System.Text.RegularExpressions;
using Engine;
using Engine.Content;
using Engine.Scenes;
using Engine.Tests;
using Taloran.Client.App;
using Taloran.Client.Tests.Examples;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities;

namespace Taloran.Client.Tests;

/// <summary>Newcomers copy the examples of the documentation: code in it stands in the sources, content in it can be loaded.</summary>
[Collection("Pictures")]
public sealed partial class DocumentationTests(StudioFixture studio)
{
    private static readonly string Root = Path.GetDirectoryName(ContentFolder.Path)!;
    private static readonly string Pages = string.Concat(new[] { "docs/architecture.md", "content/README.md" }.Select(static page => File.ReadAllText(Path.Combine(Root, page))));

    [Fact]
    public void Code_in_the_documentation_is_built_with_the_program()
    {
        var sources = Directory.EnumerateFiles(Root, "*.cs", SearchOption.AllDirectories)
            .Where(static file => !file.Contains($"{Path.DirectorySeparatorChar}obj{Path.DirectorySeparatorChar}"))
            .Select(static file => Normalize(File.ReadAllText(file)))
            .ToList();
        var examples = Examples("csharp").ToList();

        Assert.NotEmpty(examples);
        Assert.All(examples, example => Assert.True(sources.Exists(source => source.Contains(Normalize(example))), $"No source holds this example:\n{example}"));
    }

    [Fact]
    public void A_host_runs_wherever_somebody_advances_it()
    {
        var library = ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly);
        using var host = new EngineHost();
        var world = host.Instantiate(library.Template("SimulationWorld"));
        host.Advance(0.1);

        Assert.True(world.Exists());
    }

    [Fact]
    public void Content_in_the_documentation_works_as_it_stands()
    {
        using var game = new TestGame();
        var library = LoadExamples();
        game.Run(0.5);
        new RatingViewController(library.Template("RatingView")).PresentOver(game.Wireframe.CurrentViewController!);
        game.Run(0.5);
        game.Tap("YES");
        game.TakePictures(studio);
        Assert.NotNull(game.Find("You gave 5 stars."));
        game.Tap("Close");
        game.Run(0.5);
        Assert.Null(game.Find("You gave 5 stars."));

        var lantern = game.Host.Instantiate(library.Template("GateLantern"));
        game.Run(1.5);
        Assert.Equal(2.5f, lantern.Find("Glow")!.LocalScale.X);

        var torchbearer = new GameData(library).EntityDataset.Troops.Single(static troop => troop.Key == "TorchbearerTroopData");
        Assert.NotNull(game.Host.Instantiate(torchbearer.VisualPrefab!).Get<TroopEntity>());
    }

    /// <summary>The shipped content together with all examples, and the data that a new troop begins with.</summary>
    private static ContentLibrary LoadExamples()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            foreach (var kind in new[] { "json", "xml" })
            {
                foreach (var (text, i) in Examples(kind).Select(static (text, i) => (text, i)))
                    File.WriteAllText(Path.Combine(folder, $"example{i}.{kind}"), text);
            }
            var troop = File.ReadAllText(Path.Combine(ContentFolder.Path, "data", "battle", "troops", "swordsman.json"));
            File.WriteAllText(Path.Combine(folder, "troop.json"), troop.Replace("Swordsman", "Torchbearer").Replace("swordsman", "torchbearer"));
            return ContentLibrary.Load(ContentFolder.Path, ["battle", "client", "presentation", "screens", folder], typeof(AppDelegate).Assembly, typeof(GameData).Assembly, typeof(Lantern).Assembly);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    private static IEnumerable<string> Examples(string language) =>
        Fence().Matches(Pages).Where(match => match.Groups["language"].Value == language).Select(static match => match.Groups["text"].Value);

    private static string Normalize(string code) => string.Join('\n', code.Split('\n').Select(static line => line.Trim()).Where(static line => line.Length > 0 && !line.StartsWith("namespace ")));

    [GeneratedRegex(@"^```(?<language>\w+)\n(?<text>.*?)^```", RegexOptions.Multiline | RegexOptions.Singleline)]
    private static partial Regex Fence();
}
