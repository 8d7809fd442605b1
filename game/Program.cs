using Engine;
using Engine.Desktop;
using Engine.Graphics;
using Engine.Interface;
using Logging;

try
{
    using var host = new EngineHost(new HostSettings
    {
        Shell = new DesktopShell(),
        DataFolder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "Taloran"),
    });
    var art = SpriteAtlas.Load(Path.Combine(ContentFolder.Path, "art", "interface.json"));
    var scenery = SpriteAtlas.Load(Path.Combine(ContentFolder.Path, "art", "backdrops.json"));
    host.Build("Title", page =>
    {
        page.Add<Canvas>();
        page.Add(new Image { Color = Color.Parse("#8CBF4D") });
        page.Rectangle!.Stretch();
        page.CreateChild("Meadow").Add(new Image { Sprite = scenery["meadow"] });
        page.CreateChild("Name").Add(new Image { Sprite = art["logo"] });
    });
    using var window = new GameWindow(host, "Taloran");
    window.FirstPictureShown += time =>
    {
        Logger.LogInfo("Window", $"First picture after {time.TotalSeconds:0.00} s");
        window.Prepare(art.Sprites);
    };
    window.Run();
    return 0;
}
catch (NoDisplayException error)
{
    Console.Error.WriteLine(error.Message);
    return 1;
}
