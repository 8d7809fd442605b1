using Engine;
using Engine.Content;
using Engine.Desktop;
using Logging;
using Taloran.Client.App;
using Taloran.Sample;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Data;

namespace Taloran;

/// <summary>The program that people play, in its window.</summary>
internal static class GameProgram
{
    public static int Run()
    {
        try
        {
            var library = ContentLibrary.Load(ContentFolder.Path, typeof(SampleDelegate).Assembly, typeof(AppDelegate).Assembly, typeof(GameData).Assembly);
            using var host = new EngineHost(new HostSettings
            {
                Shell = new DesktopShell(),
                DataFolder = Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create), "Taloran"),
            });
            using var window = new GameWindow(host, "Taloran");
            window.FirstPictureShown += static time => Logger.LogInfo("Window", $"First picture after {time.TotalSeconds:0.00} s");
            using (host.Enter())
                Preferences.SetUpFirstBattle();
            SampleDelegate.Open(host, library);
            window.Play();
            return 0;
        }
        catch (MissingDisplayException error)
        {
            Console.Error.WriteLine(error.Message);
            return 1;
        }
    }
}
