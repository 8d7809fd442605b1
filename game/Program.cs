using System.Numerics;
using Engine;
using Engine.Desktop;
using Engine.Interface;
using Logging;

try
{
    using var host = new EngineHost(new HostSettings
    {
        Shell = new DesktopShell(),
        DataFolder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData), "Taloran"),
    });
    host.Build("Title", page =>
    {
        page.Add<Canvas>();
        page.Add(new Image { Color = Color.Parse("#9dbba0") });
        page.Rectangle!.Stretch();
        var title = page.CreateChild("Name");
        title.Add(new Text { Content = "TALORAN", Size = 124, Outline = 12, Drop = 9 });
        title.Rectangle!.Size = new Vector2(700, 124);
    });
    using var window = new GameWindow(host, "Taloran");
    window.FirstPictureShown += time => Logger.LogInfo("Window", $"First picture after {time.TotalSeconds:0.00} s");
    window.Run();
    return 0;
}
catch (NoDisplayException error)
{
    Console.Error.WriteLine(error.Message);
    return 1;
}
