using System.Numerics;
using Engine.Animation;
using Engine.Content;
using Engine.Graphics;

namespace Engine.Tests.Graphics;

public sealed class AtlasTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    [Fact]
    public void Sprites_and_animation_clips_are_loaded_from_the_atlas_index()
    {
        var library = Load("""
            { "unit": 80, "pages": ["test-0.png"], "clips": { "mud_runner_walk": [0.6, 0, 0.2] }, "sprites": {
              "plate": [0, 10, 20, 40, 30, 20, 15, 4, 5, 6, 7], "plate_pressed": [0, 0, 0, 8, 8, 4, 4],
              "mud_runner_home_walk_022_0": [0, 0, 0, 8, 8, 4, 4], "mud_runner_home_walk_022_1": [0, 8, 0, 8, 8, 4, 4] } }
            """);

        var plate = library.Get<Sprite>("plate");
        Assert.Equal((new Vector2(0.5f, 0.375f), new SliceBorders(4, 5, 6, 7)), (plate.Size, plate.Borders));
        Assert.Equal(new Box(new Vector2(0.1f, 0.4f), new Vector2(0.5f, 1)), plate.Area);
        Assert.Same(library.Get<Sprite>("plate_pressed"), plate.Pressed);
        var walk = library.Get<Clip>("mud_runner_home_walk_022");
        Assert.Equal(0.6f, walk.Length);
        Assert.Equal("mud_runner_home_walk_022_1", walk.Sprites[0].At(0.3f).Name);
    }

    [Theory]
    [InlineData("""{ "unit": 2, "pages": [], "sprites": { "plate": [0, 1, 2] } }""", "'plate' has 3 numbers")]
    [InlineData("""{ "unit": 2, "pages": ["test-0.png"], "sprites": { "plate": [0, 90, 0, 20, 8, 4, 4] } }""", "'plate' extends beyond its page")]
    [InlineData("""{ "unit": 2, "pages": ["test.json"], "sprites": {} }""", "'test.json' is not a complete PNG file")]
    [InlineData("""{ "unit": 2, "pages": ["test-1.png"], "sprites": {} }""", "'test-1.png' is not a complete PNG file")]
    [InlineData("""{ "unit": 2, "pages": ["test-0.png"], "sizes": [[200, 100]], "sprites": {} }""", "'test-0.png' is 100 x 50 pixels large instead of 200 x 100")]
    [InlineData("""{ "unit": 0, "pages": [], "sprites": {} }""", "'unit' must be above 0")]
    [InlineData("""{ "unit": 2, "pages": ["test-0.png"], "clips": { "elf_walk": [1, 0, 0.5] }, "sprites": { "elf_home_walk_000_0": [0, 0, 0, 8, 8, 4, 4] } }""", "there is no sprite 'elf_home_walk_000_1'")]
    [InlineData("""{ "unit": 2, "pages": ["test-0.png"], "clips": { "elf_walk": [1, 0, 0.5] }, "sprites": { "elf_home_walk_000_1": [0, 0, 0, 8, 8, 4, 4] } }""", "there is no sprite 'elf_home_walk_000_0'")]
    [InlineData("""{ "unit": 2, "pages": [""", "Unexpected end")]
    [InlineData("{}", "is not the index of an atlas")]
    public void Error_for_an_invalid_atlas_names_the_file_and_the_problem(string index, string problem)
    {
        var error = Assert.Throws<ContentException>(() => Load(index));

        Assert.StartsWith("art/test.json: ", error.Message);
        Assert.Contains(problem, error.Message);
    }

    [Fact]
    public void Preloading_a_template_requests_the_textures_of_its_sprites()
    {
        var templates = Directory.CreateDirectory(Path.Combine(_folder, "templates")).FullName;
        File.WriteAllText(Path.Combine(templates, "banner.xml"), """<Template name="Banner"><SpriteRenderer sprite="plate" /></Template>""");
        var library = Load("""{ "unit": 80, "pages": ["test-0.png"], "sprites": { "plate": [0, 0, 0, 8, 8, 4, 4] } }""");
        using var host = new EngineHost();
        List<TexturePage> requested = [];
        host.Stage.PreloadRequested += requested.Add;

        host.Stage.Preload(library.Template("Banner"));

        Assert.Equal([library.Get<Sprite>("plate").Page], requested);
    }

    private ContentLibrary Load(string index)
    {
        var art = Directory.CreateDirectory(Path.Combine(_folder, "art")).FullName;
        File.WriteAllText(Path.Combine(art, "test.json"), index);
        // The beginning and the end of a PNG file with a size of 100 x 50 pixels.
        File.WriteAllBytes(Path.Combine(art, "test-0.png"), [137, 80, 78, 71, 13, 10, 26, 10, 0, 0, 0, 13, 73, 72, 68, 82, 0, 0, 0, 100, 0, 0, 0, 50, .. "IEND"u8, 0, 0, 0, 0]);
        return ContentLibrary.Load(_folder);
    }
}
