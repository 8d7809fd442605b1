using System.Text.RegularExpressions;
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Taloran.Client.App;
using Taloran.Client.Views.Common;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Tests;

/// <summary>
/// Tests the examples in the documentation because readers copy them: code must exist in the sources, and content must load.
/// </summary>
public sealed partial class DocumentationTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    private static readonly string Root = Path.GetDirectoryName(ContentFolder.Path)!;
    private static readonly string[] WrittenByReaders = ["client/Game/Lantern.cs", "client/Views/Common/RatingView.cs", "content/templates/presentation/lantern.xml", "rating.xml", "templates/screens/rules.xml", "Torchbearer.cs"];
    private static readonly string Pages = string.Concat(
        new[] { "docs/architecture.md", "content/README.md" }.Select(static page => File.ReadAllText(Path.Combine(Root, page))));

    [Fact]
    public void Code_examples_in_the_documentation_exist_in_the_sources()
    {
        var sources = Directory.EnumerateFiles(Root, "*.cs", SearchOption.AllDirectories)
            .Where(static file => !file.Contains($"{Path.DirectorySeparatorChar}obj{Path.DirectorySeparatorChar}"))
            .Select(static file => Normalize(File.ReadAllText(file)))
            .ToList();
        var examples = Examples("csharp").ToList();

        Assert.NotEmpty(examples);
        Assert.All(examples, example => Assert.True(
            sources.Exists(source => source.Contains(Normalize(example))), $"No source file contains this example:\n{example}"));
    }

    [Fact]
    public void Links_files_commands_and_settings_in_the_documentation_exist()
    {
        var files = Directory.EnumerateFiles(Root, "*", SearchOption.AllDirectories)
            .Select(static file => Path.GetRelativePath(Root, file).Replace('\\', '/'))
            .Where(static file => !Built().IsMatch(file))
            .ToList();
        var sources = string.Concat(files.Where(static file => file.EndsWith(".cs")).Select(static file => File.ReadAllText(Path.Combine(Root, file))));
        foreach (var page in files.Where(static file => file.EndsWith(".md")))
        {
            var text = File.ReadAllText(Path.Combine(Root, page));
            Assert.All(Named(Link()), link => Assert.True(
                Path.Exists(Path.Combine(Root, Path.GetDirectoryName(page)!, link)), $"{page} links to {link}, which doesn't exist."));
            Assert.All(Named(Place()).Except(WrittenByReaders), place => Assert.True(
                files.Exists(file => $"/{file}".Contains($"/{place}")), $"{page} mentions {place}, which doesn't exist."));
            Assert.All(Named(Command()), command => Assert.True(
                sources.Contains($"\"{command}\""), $"{page} mentions the command {command}, which doesn't exist."));
            Assert.All(Named(Setting()), setting => Assert.True(sources.Contains(setting), $"{page} mentions {setting}, which doesn't exist."));

            IEnumerable<string> Named(Regex kind) => kind.Matches(text).Select(static match => match.Groups["name"].Value);
        }
    }

    [Fact]
    public void Game_engine_runs_without_a_window()
    {
        var library = ContentLibrary.Load(ContentFolder.Path, ["battle"], typeof(GameData).Assembly);
        using var host = new EngineHost();
        var world = host.Instantiate(library.Template("SimulationWorld"));
        host.Advance(0.1);

        Assert.True(world.Exists());
    }

    [Fact]
    public void Content_examples_in_the_documentation_load_and_work()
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
    }

    [Fact]
    public void Double_click_does_not_close_the_popup_that_it_opens()
    {
        using var game = new TestGame();
        game.EnterHome(TestAccount.CreateRich);
        var page = game.Find("Page");
        var popup = game.Host.Instantiate(LoadExamples().Template("LeagueRules"), parent: page);
        var button = game.Host.Instantiate(TestGame.Library.Template("IconButton"), parent: page);
        button.Get<Button>()!.Clicked += () => popup.ActiveSelf = true;
        // Puts the button in a corner, where the second click hits the area that closes the popup.
        button.Rectangle!.Anchor = Anchor.TopLeft;
        game.Run(0.1);
        var position = button.Rectangle!.Bounds.Centre;

        for (var time = 0; time < 2; time++)
        {
            game.Tap(position);
            game.Run(0.2);
            game.Tap(position);
            game.Run(1);
            Assert.NotNull(game.Find("GOT IT"));

            game.Tap(position);
            game.Run(1);
            Assert.Null(game.Find("GOT IT"));
        }
    }

    [Fact]
    public void Examples_from_the_authors_guide_load_together_without_conflicts()
    {
        using var content = new AuthoredFolder();
        content.AddExamples();

        GameContent.Load(content.Path, [], out var gaps);

        Assert.DoesNotContain(gaps, static gap => !gap.Contains("stands in for it.") && !gap.Contains("torchbearer"));
        Assert.Contains("torchbearer", File.ReadAllText(content.Find("metagame/reward.json")));
    }

    /// <summary>Loads the game's content together with the examples that it does not contain yet.</summary>
    private static ContentLibrary LoadExamples()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            foreach (var kind in new[] { "json", "xml" })
            {
                foreach (var (text, i) in Examples(kind).Where(static text => !IsShipped(text)).Select(static (text, i) => (text, i)))
                    File.WriteAllText(Path.Combine(folder, $"example{i}.{kind}"), text);
            }
            return ContentLibrary.Load(
                ContentFolder.Path,
                ["battle", "client", "presentation", "screens", folder],
                typeof(AppDelegate).Assembly,
                typeof(GameData).Assembly,
                typeof(DocumentationTests).Assembly);
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    private static bool IsShipped(string example) =>
        TestGame.Library.Templates.ContainsKey(TemplateName().Match(example).Groups[1].Value)
        || TestGame.Library.All<DataAsset>().Any(data => example.Contains($"\"{data.Name}\": {{"));

    private static IEnumerable<string> Examples(string language) =>
        Fence().Matches(Pages).Where(match => match.Groups["language"].Value == language).Select(static match => match.Groups["text"].Value);

    private static string Normalize(string code) => string.Join('\n', code.Split('\n')
        .Select(static line => line.Trim())
        .Where(static line => line.Length > 0 && !line.StartsWith("namespace ")));

    [GeneratedRegex(@"^ *```(?<language>\w+)\n(?<text>.*?)^ *```", RegexOptions.Multiline | RegexOptions.Singleline)]
    private static partial Regex Fence();

    [GeneratedRegex("^artifacts/|(^|/)(bin|obj)/")]
    private static partial Regex Built();

    [GeneratedRegex(@"\]\((?!http)(?<name>[^)#]+)")]
    private static partial Regex Link();

    [GeneratedRegex(@"`(?!artifacts)(?<name>[\w.-]+(/[\w.-]+)+|[\w-]+\.(cs|xml|json|md))`")]
    private static partial Regex Place();

    [GeneratedRegex(@"(--project \S+ --|[./\\]Taloran) (?<name>[a-z]+)")]
    private static partial Regex Command();

    [GeneratedRegex(@"(?<name>(?<=--filter )\w+|TALORAN_[A-Z_]+)")]
    private static partial Regex Setting();

    [GeneratedRegex("<Template name=\"(\\w+)\"")]
    private static partial Regex TemplateName();
}
