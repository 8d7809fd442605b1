using System.Text;
using Engine;
using Engine.Services;
using Logging;
using Qel.Modules.Device;

namespace Qel.Modules.Tests;

/// <summary>Simulates a player's device, its clock and the servers.</summary>
internal sealed class TestDevice : TimeProvider, IWebClient, IDisposable
{
    private static readonly DateTimeOffset Start = new(2026, 5, 1, 12, 0, 0, TimeSpan.Zero);
    private TimeSpan _elapsed = TimeSpan.FromHours(3);

    /// <param name="folder">An existing data folder, or null for a new one.</param>
    public TestDevice(string? folder = null)
    {
        Folder = folder ?? Directory.CreateTempSubdirectory("modules-").FullName;
        Host = StartHost();
    }

    public EngineHost Host { get; private set; }

    /// <summary>The game's data folder.</summary>
    public string Folder { get; }

    /// <summary>Creates the first scene. Null until the game has been started.</summary>
    public Action? FirstScene { get; private set; }

    /// <summary>Called whenever the device's clock is read.</summary>
    public Action? OnClockRead { get; set; }

    /// <summary>How far the device's clock is ahead of the real time.</summary>
    public TimeSpan ClockError { get; set; }

    /// <summary>The real time.</summary>
    public DateTime Now => (Start + _elapsed).UtcDateTime;

    /// <summary>Returns the responses of the servers. While this is null, the device has no network connection.</summary>
    public Func<WebRequest, Task<WebResponse>>? Responder { get; set; }

    /// <summary>The folder with the game's resources, or null for the default. Changes take effect when the game starts again.</summary>
    public string? Resources { get; set; }

    public List<WebRequest> Requests { get; } = [];

    public List<string> LogEntries { get; } = [];

    public override long TimestampFrequency => TimeSpan.TicksPerSecond;

    public static WebResponse TextResponse(string body, int status = 200) => new(status, Encoding.UTF8.GetBytes(body), status < 400 ? null : $"HTTP {status}");

    public override DateTimeOffset GetUtcNow()
    {
        OnClockRead?.Invoke();
        return Start + _elapsed + ClockError;
    }

    public override long GetTimestamp() => _elapsed.Ticks;

    public Task<WebResponse> Send(WebRequest request, CancellationToken token = default)
    {
        Requests.Add(request);
        return Responder?.Invoke(request) ?? Task.FromResult(new WebResponse(0, [], "Cannot connect to destination host"));
    }

    public void RespondWith(Func<WebRequest, WebResponse> respond) => Responder = request => Task.FromResult(respond(request));

    /// <summary>Lets time pass, frame by frame.</summary>
    public void Wait(double seconds, double frame = 0.5)
    {
        for (; seconds > 1e-9; seconds -= frame)
        {
            _elapsed += TimeSpan.FromSeconds(Math.Min(frame, seconds));
            Host.Advance(Math.Min(frame, seconds));
        }
    }

    /// <summary>Starts the whole game and runs its first frames.</summary>
    public void StartGame(Action? firstScene = null)
    {
        FirstScene = firstScene ?? (static () => { });
        ModuleStartUp.Register(Host);
        Host.StartUp.Run(FirstScene);
        Wait(1);
    }

    /// <summary>Runs an action in the context of the game.</summary>
    public void Run(Action action)
    {
        using var _ = Host.Enter();
        action();
    }

    public T Evaluate<T>(Func<T> function)
    {
        using var _ = Host.Enter();
        return function();
    }

    /// <summary>Closes the game and starts it again.</summary>
    public void Restart(TimeSpan pause = default, bool crash = false)
    {
        if (!crash)
            Host.Application.Quit();
        Host.Dispose();
        _elapsed += pause;
        Host = StartHost();
        if (FirstScene != null)
            StartGame(FirstScene);
    }

    public void Dispose()
    {
        Host.Dispose();
        Directory.Delete(Folder, recursive: true);
    }

    private EngineHost StartHost()
    {
        var log = new Log(null);
        log.Received += entry => LogEntries.Add(entry.Text);
        var host = new EngineHost(new HostSettings { Clock = this, Web = this, DataFolder = Folder, ResourcesFolder = Resources, Log = log });
        host.Service<PlayMoney>().Products = new Dictionary<string, PlayMoneyProduct>
        {
            ["gems_pouch"] = new("Pouch of Gems", 4.99m),
            ["weekly"] = new("Week", 1, Days: 7),
            ["monthly"] = new("Month", 3, Days: 30),
        };
        return host;
    }
}
