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

/// <summary>The composition root of the programs with a window: the game for players, and the sandbox for developers.</summary>
internal static class GameProgram
{
    private static readonly string DataFolder = UserFolder.Of("Taloran");

    private static readonly string[] PublicTimeServers =
    [
        "pool.ntp.org", "0.pool.ntp.org", "1.pool.ntp.org", "2.pool.ntp.org", "3.pool.ntp.org",
        "time.nist.gov", "time-a-g.nist.gov", "time-b-g.nist.gov", "ptbtime1.ptb.de", "ntp.nict.jp",
    ];

    /// <param name="link">
    /// A link that the player has opened in another program. If the game is already running, the link is sent there, and no second copy
    /// starts.
    /// </param>
    public static int RunGame(string link = "")
    {
        ConsoleWindow.CloseIfUnshared();
        if (link.Length > 0 && LinkPipe.TrySend(DataFolder, link))
            return 0;
        // Standard output goes to the log file. Messages for players also appear on the console.
        var console = Console.Out;
        Console.SetOut(new LogFile(Path.Combine(DataFolder, "game.log")));
        Logger.LogLevel = Logger.Type.WARN;
        // Loading the content takes longest, so it starts first.
        var firstScreen = new TaskCompletionSource<Template>();
        var content = Task.Run(() => LoadContent(firstScreen.SetResult));
        using var servers = new GameServers(ServerSettings.Read(Environment.GetEnvironmentVariable), content);
        return Run(content, DataFolder, servers, new Log(Console.Out, console), Open, window =>
        {
            // Starts the servers only after the window has opened. Otherwise, SDL could wait for them to exit before it opens the window.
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
                DesktopShell.ShowError("Could not load your game", reason);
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

    /// <summary>Shows how moving sprites overlap.</summary>
    public static int RunSorter() => RunScene(static (host, library) => host.Instantiate(library.Template("SorterScene")));

    /// <summary>
    /// Loads all content. If there is an error, throws an exception that says where it is. Prints warnings, for example about
    /// missing artwork.
    /// </summary>
    public static ContentLibrary LoadContent(Action<Template>? showFirst = null)
    {
        var library = GameContent.Load(ContentFolder.Path, [typeof(SampleDelegate).Assembly], out var warnings, showFirst);
        foreach (var warning in warnings)
            Console.Error.WriteLine(warning);
        return library;
    }

    /// <summary>Starts the game in a host.</summary>
    /// <param name="prepare">Prepares the stored data of the device before the game reads it.</param>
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
    /// <param name="content">The content for the window, which may still be loading while the window opens.</param>
    /// <param name="folder">The folder for stored data, or null to store nothing.</param>
    /// <param name="prepare">Runs when the window is ready, even if the content is still loading.</param>
    public static int Run(
        Task<ContentLibrary> content, string? folder, IWebClient web, Log log, Action<EngineHost, ContentLibrary> open, Action<GameWindow>? prepare = null)
    {
        try
        {
            if (folder != null)
                Directory.CreateDirectory(folder);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return ShowStartError(
                $"Could not create the folder for your game data: {error.Message.TrimEnd('.')}. "
                + "Use an account with a home folder or, on Linux, set XDG_DATA_HOME to a folder you can write to.");
        }
        try
        {
            // Throws if the font file is missing. Without this check, the game would start, but show no text.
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
            // Reports errors in the content even if no window can open.
            content.GetAwaiter().GetResult();
            return ShowStartError(error.Message);
        }
        catch (ContentException error)
        {
            return ShowStartError(error.Message);
        }
        catch (DllNotFoundException error)
        {
            // Only shows the first sentence. The other sentences list where the system has searched.
            return ShowStartError($"{error.Message.Split(". ")[0]}. Is the game's folder complete?");
        }
        catch (Exception error) when (error is FileNotFoundException or DirectoryNotFoundException)
        {
            return ShowStartError($"{error.Message} Is the game's folder complete?");
        }
        catch (UnauthorizedAccessException error)
        {
            // If the game started without its stored data, players would think that everything was lost.
            return ShowStartError($"{error.Message} Your game data is stored there. Does it belong to another user of this computer?");
        }
    }

    private static int ShowStartError(string reason)
    {
        Console.Error.WriteLine(reason);
        DesktopShell.ShowError("Taloran can't start", reason);
        return 1;
    }

    private static int RunScene(Action<EngineHost, ContentLibrary> open) =>
        Run(Task.Run(() => LoadContent()), DataFolder, new HttpWebClient(), new Log(Console.Out), open);
}
