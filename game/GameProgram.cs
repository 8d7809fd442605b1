using Engine;
using Engine.Content;
using Engine.Desktop;
using Engine.Graphics;
using Engine.Services;
using Logging;
using Qel.Modules;
using Qel.Modules.Device;
using Taloran.Client.App;
using Taloran.Sample;
using Preferences = Taloran.Sample.Utils.Preferences;

namespace Taloran;

/// <summary>The composition root of the programs with a window: the game that people play, and the sandbox for those who work on it.</summary>
internal static class GameProgram
{
    private static readonly string DataFolder = UserFolder.Of("Taloran");

    private static readonly string[] PublicTimeServers =
    [
        "pool.ntp.org", "0.pool.ntp.org", "1.pool.ntp.org", "2.pool.ntp.org", "3.pool.ntp.org",
        "time.nist.gov", "time-a-g.nist.gov", "time-b-g.nist.gov", "ptbtime1.ptb.de", "ntp.nict.jp",
    ];

    /// <param name="link">What the player has opened elsewhere; a game that runs already gets it instead of a second one.</param>
    public static int RunGame(string link = "")
    {
        ConsoleWindow.CloseIfUnshared();
        if (link.Length > 0 && LinkPipe.TrySend(DataFolder, link))
            return 0;
        // Only a line or two for players; the rest goes to the log.
        var console = Console.Out;
        Console.SetOut(new LogFile(Path.Combine(DataFolder, "game.log")));
        Logger.LogLevel = Logger.Type.WARN;
        // Takes longest of all, so it begins first.
        var firstScreen = new TaskCompletionSource<Template>();
        var content = Task.Run(() => LoadContent(firstScreen.SetResult));
        using var servers = new GameServers(ServerSettings.Read(Environment.GetEnvironmentVariable), content);
        return Run(content, DataFolder, servers, new Log(Console.Out, console), Open, window =>
        {
            // Not while the window opens: without a D-Bus session SDL then reads from a pipe until every program has ended that inherited it.
            servers.Find();
            if (Task.WaitAny(firstScreen.Task, content) == 0)
                window.ShowStillFrame(firstScreen.Task.Result);
        });

        void Open(EngineHost host, ContentLibrary library)
        {
            host.Service<OpenedLinks>().LaunchLink = link;
            var shownReason = "";
            servers.LocalStartFailed += reason => host.Post(() =>
            {
                if (reason == shownReason)
                    return;
                host.Log.NotifyPlayer(shownReason = reason);
                DesktopShell.ShowError("Your game cannot be loaded", reason);
            });
            StartGame(host, library, servers);
        }
    }

    public static int RunSandbox() => RunScene(static (host, library) =>
    {
        using (host.Enter())
            Preferences.SetUpFirstBattle();
        SampleDelegate.Open(host, library);
    });

    /// <summary>Shows how sprites that move cover each other.</summary>
    public static int RunSorter() => RunScene(static (host, library) => host.Instantiate(library.Template("SorterScene")));

    /// <summary>Reads everything that authors made; fails with the place of the first mistake and names what is still to be drawn.</summary>
    public static ContentLibrary LoadContent(Action<Template>? showFirst = null)
    {
        var library = GameContent.Load(ContentFolder.Path, [typeof(SampleDelegate).Assembly], out var warnings, showFirst);
        foreach (var warning in warnings)
            Console.Error.WriteLine(warning);
        return library;
    }

    /// <summary>Starts the game in a host.</summary>
    /// <param name="prepare">Sets up what the device remembers of earlier days.</param>
    public static void StartGame(EngineHost host, ContentLibrary library, GameServers servers, Action? prepare = null)
    {
        host.Service<ModuleSettings>().PublicTimeServers = PublicTimeServers;
        ModuleStartUp.Register(host);
        host.StartUp.Run(() =>
        {
            prepare?.Invoke();
            host.Build("Application", root => root.Add(new AppDelegate(library, servers.CreateClient)));
        });
    }

    /// <summary>Shows a window until it is closed.</summary>
    /// <param name="content">What it needs; that may still be read while the window opens.</param>
    /// <param name="folder">Where the program keeps what it shall remember, or null for nowhere.</param>
    /// <param name="prepare">Does what can be done before the content is there.</param>
    public static int Run(Task<ContentLibrary> content, string? folder, IWebClient web, Log log, Action<EngineHost, ContentLibrary> open, Action<GameWindow>? prepare = null)
    {
        try
        {
            if (folder != null)
                Directory.CreateDirectory(folder);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return ShowStartError($"The folder that keeps your account cannot be made: {error.Message.TrimEnd('.')}. Play as a user with a home folder or, on Linux, name a folder of yours in XDG_DATA_HOME.");
        }
        try
        {
            // Read before the first text: what cannot be drawn is left out without a word.
            Fonts.Of(FontWeight.Heavy);
            using var host = new EngineHost(new HostSettings
            {
                Name = "Taloran",
                Identifier = "com.qel.taloran",
                Shell = new DesktopShell(),
                Web = web,
                DataFolder = folder,
                Log = log,
            });
            using var window = new GameWindow(host, "Taloran");
            window.FirstFrameShown += time => host.Log.NotifyPlayer($"First picture after {time.TotalSeconds:0.00} s");
            window.Prepare();
            prepare?.Invoke(window);
            open(host, content.GetAwaiter().GetResult());
            window.Play();
            return 0;
        }
        catch (MissingDisplayException error)
        {
            // Reports mistakes in the content also where no window can open.
            content.GetAwaiter().GetResult();
            return ShowStartError(error.Message);
        }
        catch (ContentException error)
        {
            return ShowStartError(error.Message);
        }
        catch (DllNotFoundException error)
        {
            // All but its first sentence lists where the system has looked.
            return ShowStartError($"{error.Message.Split(". ")[0]}. Is the game's folder complete?");
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
        {
            return ShowStartError($"{error.Message} Is the game's folder complete?");
        }
        catch (UnauthorizedAccessException error)
        {
            // Starting with nothing in place of what cannot be read would look as if it were lost.
            return ShowStartError($"{error.Message} It keeps your account: does it belong to another user of this machine?");
        }
    }

    private static int ShowStartError(string reason)
    {
        Console.Error.WriteLine(reason);
        DesktopShell.ShowError("Taloran cannot start", reason);
        return 1;
    }

    private static int RunScene(Action<EngineHost, ContentLibrary> open) => Run(Task.Run(() => LoadContent()), DataFolder, new HttpWebClient(), new Log(Console.Out), open);
}
