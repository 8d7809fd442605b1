using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Logging;

namespace Engine.Tests;

public sealed class StageRenderingTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    private static readonly Dictionary<string, Sprite> Art =
        SpriteAtlas.LoadAll(Path.Combine(ContentFolder.Path, "art")).SelectMany(a => a.Sprites).ToDictionary(s => s.Name);

    [PictureFact]
    public void Battle_scene_with_bars_and_labels_is_drawn()
    {
        using var host = new EngineHost();
        host.Display.Resize(new Vector2(900, 800));
        var pivot = host.Create("Pivot");
        pivot.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(35));
        var camera = pivot.CreateChild("Camera").Add<Camera>();
        camera.Size = 3.5f;
        camera.Object.LocalPosition = new Vector3(0, 9, -10);
        Add(host.Create("Ground"), "ground_twin_fords", -2);

        var castle = host.Create("Castle");
        castle.LocalPosition = new Vector3(-2, 0, 17);
        Add(castle, "castle_home_right_1");
        AddSheet(castle, new Vector3(0, 2.8f, 0), "Level 7", 0.7f);
        for (var i = 0; i < 5; i++)
        {
            var troop = host.Create("Troop");
            troop.LocalPosition = new Vector3(i * 0.8f - 0.5f, 0, 13 + i % 2 * 0.7f);
            Add(troop.CreateChild("Shadow"), "swordsman_shadow_walk_022_1", -1);
            var body = Add(troop, i % 2 == 0 ? "swordsman_home_walk_022_1" : "swordsman_visitor_walk_022_1");
            body.FlipX = i % 2 == 1;
            if (i == 2)
                body.Glow = Color.White.WithAlpha(0.6f);
            var bar = troop.CreateChild("Bar");
            bar.LocalPosition = new Vector3(0, 1.4f, 0);
            Add(bar, "bar", 1);
            var filling = Add(bar.CreateChild("Filling"), "bar_fill", 2);
            filling.Object.LocalPosition = new Vector3(-0.17f, 0, 0);
            (filling.Color, filling.FillMode, filling.FillAmount) = (Color.Parse("#279FEE"), FillMode.FromLeft, 1 - i * 0.2f);
        }
        var dust = host.Create("Dust");
        dust.LocalPosition = new Vector3(2, 0, 17);
        dust.Add(new ParticleSystem
        {
            Sprites = [.. Enumerable.Range(0, 5).Select(n => Art[$"puff_{n}"])],
            Burst = 12,
            Spread = new Vector3(2, 1, 1),
            Life = new Vector2(0.8f, 1.2f),
            Spin = 200,
        });
        for (var i = 0; i < 20; i++)
            host.Advance(1 / 60.0);

        var screenshot = studio.TakeScreenshot(host);

        var foot = camera.ToScreen(castle.Position);
        Assert.NotEqual(screenshot[5, 795], screenshot[(int)foot.X, (int)foot.Y + 40]);
        var label = camera.ToScreen(castle.Position + new Vector3(0, 2.8f, 0));
        Assert.Contains(Enumerable.Range((int)label.X - 80, 160), x => screenshot[x, (int)label.Y] == Color.White);
        var fullBar = camera.ToScreen(new Vector3(-0.5f, 1.4f, 13));
        Assert.InRange(screenshot[(int)fullBar.X, (int)fullBar.Y + 3].B, 0.8f, 1);
    }

    [PictureFact]
    public void Damaged_image_file_does_not_affect_other_images()
    {
        var path = Path.GetTempFileName();
        var whole = File.ReadAllBytes(((ImagePage)Art["bar"].Page).Path);
        // The start and the end of the file are intact. The gap between them is only noticed when the image is decoded.
        File.WriteAllBytes(path, [.. whole[..2000], .. whole[^12..]]);
        using var host = new EngineHost(new HostSettings { Log = new Log(null) });
        var errors = 0;
        host.Log.Received += _ => errors++;
        host.Build("Page", page =>
        {
            page.Add<Canvas>();
            page.Rectangle!.Stretch();
            page.CreateChild("Bad").Add(new Image { Sprite = Sprite.FromFile(path, pixelsPerUnit: 1) });
            page.CreateChild("Good").Add(new Image { Color = Color.Parse("#ff0000") });
            page.Children[1].Rectangle!.Stretch();
        });

        studio.TakeScreenshot(host);
        Assert.Equal(Color.Parse("#ff0000"), studio.TakeScreenshot(host)[5, 5]);
        Assert.Equal(2, errors);
        File.Delete(path);
    }

    [PictureFact]
    public void Sprites_show_images_that_are_drawn_at_run_time_or_loaded_from_bytes()
    {
        using var host = new EngineHost();
        var page = new RenderTargetPage(100, 100);
        page.Draw(static drawList => drawList.Fill(new Box(Vector2.Zero, new Vector2(100, 50)), DrawList.Pack(Color.Parse("#00ff00"))));
        var bar = File.ReadAllBytes(((ImagePage)Art["bar"].Page).Path);
        Assert.Null(Sprite.FromBytes("bad", [1, 2, 3], pixelsPerUnit: 1));
        host.Build("Page", root =>
        {
            root.Add<Canvas>();
            root.Rectangle!.Stretch();
            var drawn = root.CreateChild("Drawn");
            drawn.Add(new Image { Sprite = Sprite.Whole("drawn", page, pixelsPerUnit: 1) });
            drawn.Rectangle!.Anchor = Anchor.BottomLeft;
            drawn.Rectangle!.Pivot = Vector2.Zero;
            root.CreateChild("Loaded").Add(new Image { Sprite = Sprite.FromBytes("loaded", bar, pixelsPerUnit: 1) });
        });

        var screenshot = studio.TakeScreenshot(host);

        Assert.Equal(Color.Parse("#00ff00"), screenshot[5, 40]);
        Assert.Equal(Color.Black, screenshot[5, 60]);
        Assert.Contains(Enumerable.Range(0, 700), x => screenshot[x, 667] != Color.Black);
    }

    [PictureFact]
    public void Screenshot_is_encoded_as_an_uncompressed_32_bit_TGA_file()
    {
        using var host = new EngineHost();
        host.Display.Resize(new Vector2(1, 2));
        host.Build("Page", root =>
        {
            root.Add<Canvas>();
            root.Rectangle!.Stretch();
            root.CreateChild("Whole").Add(new Image { Color = new Color(1, 0.5f, 0) });
            root.Children[0].Rectangle!.Stretch();
        });

        var file = studio.TakeScreenshot(host).EncodeToTGA();

        Assert.Equal([0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 2, 0, 32, 0, 0, 128, 255, 255, 0, 128, 255, 255], file);
    }

    private static SpriteRenderer Add(SceneObject target, string sprite, int layer = 0) =>
        (SpriteRenderer)target.Add(new SpriteRenderer { Sprite = Art[sprite], Layer = layer });

    /// <summary>Attaches a label and a dial to an object in the scene.</summary>
    private static void AddSheet(SceneObject target, Vector3 position, string text, float share)
    {
        var place = target.CreateChild("Place");
        place.LocalPosition = position;
        var sheet = place.CreateChild("Sheet");
        sheet.Add(new Canvas { Order = 3 });
        sheet.LocalScale = new Vector3(1 / 60f, 1 / 60f, 1);
        var label = sheet.CreateChild("Label");
        label.Add(new Text { Content = text, Size = 26, Outline = 2, Drop = 1.5f });
        label.Rectangle!.Size = new Vector2(200, 30);
        var dial = sheet.CreateChild("Dial");
        dial.Add(new Image { Sprite = Art["timer_fill"], FillMode = FillMode.Clockwise, FillAmount = share });
        dial.Rectangle!.Size = new Vector2(30);
        dial.Rectangle!.Offset = new Vector2(70, 0);
    }
}
