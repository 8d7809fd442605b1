using System.Globalization;
using System.Numerics;
using System.Runtime.CompilerServices;
using Engine;
using Engine.Interface;
using Engine.Loop;
using Engine.Scenes;
using Engine.Services;
using Engine.Tests;

namespace Taloran.Client.Tests;

/// <summary>A host without a window. Tests control its time, tap on it and take screenshots.</summary>
public abstract class TestWindow : IDisposable
{
    private const double Frame = 1 / 60.0;

    // The time between two checks of a condition, in seconds.
    private const double CheckInterval = 0.1;

    private static readonly DateTime Start = new(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc);

    private readonly HostScope _hostScope;
    private double _sleptSeconds;

    /// <param name="web">Responds to web requests. If null, <see cref="Web"/> does.</param>
    /// <param name="folder">The data folder. If null, the data is deleted with the host.</param>
    protected TestWindow(IWebClient? web = null, string? folder = null)
    {
        Host = new EngineHost(new HostSettings { Clock = new Clock(this), Web = web ?? new Network(this), DataFolder = folder });
        // Simulates a device that has already received the correct time from a server.
        Host.Preferences.Set("AppDateTimeServerOffset", "00:00:00");
        Host.Preferences.Set("AppDateTimeBoot", Start.ToString("G", CultureInfo.InvariantCulture));
        Host.Log.Received += entry => Errors.AddRange(entry.Error is { } error ? [error] : []);
        Host.Seed(1);
        _hostScope = Host.Enter();
    }

    public EngineHost Host { get; }

    /// <summary>All exceptions logged so far.</summary>
    public List<Exception> Errors { get; } = [];

    /// <summary>Whether the device seems to have a network connection.</summary>
    public bool IsOnline { get; set; } = true;

    /// <summary>Responds to web requests if no web client was passed to the constructor. A request fails if the response is null.</summary>
    public Func<WebRequest, WebResponse?>? Web { get; set; }

    /// <summary>The date and time in the game, which the test controls.</summary>
    public DateTime Now => Start.AddSeconds(Host.Time + _sleptSeconds);

    /// <summary>Advances the time frame by frame.</summary>
    public void Run(double seconds)
    {
        for (var left = seconds; left > 1e-6; left -= Frame)
            Advance(Math.Min(left, Frame));
    }

    /// <summary>Advances the time by one frame.</summary>
    protected virtual void Advance(double seconds) => Host.Advance(seconds);

    /// <summary>Advances the time while the computer sleeps and the game does not run.</summary>
    public void Sleep(double seconds) => _sleptSeconds += seconds;

    /// <summary>Advances the time until a condition is met. Fails if that takes too long.</summary>
    public void RunUntil(Func<bool> condition, double within)
    {
        for (var left = within; !condition(); left -= CheckInterval)
        {
            Assert.True(left > 0, $"Timed out after {within} seconds.");
            Run(CheckInterval);
        }
    }

    /// <summary>Taps on the element with the given text or name and runs two frames.</summary>
    public void Tap(string textOrName) => Tap(FindPosition(textOrName));

    public void Tap(Vector2 position)
    {
        Send(PointerAction.Press, position);
        Send(PointerAction.Release, position);
        Run(2 * Frame);
    }

    /// <summary>Taps on an element if it exists.</summary>
    public void TryTap(string textOrName)
    {
        if (Find(textOrName) != null)
            Tap(textOrName);
    }

    public void Send(PointerAction action, Vector2 position) => Host.Interface.Pointer.Send(new PointerInput(action, position));

    /// <summary>Drags a finger across the screen.</summary>
    public void Drag(Vector2 from, Vector2 to, double seconds)
    {
        Send(PointerAction.Press, from);
        Run(Frame);
        for (var time = Frame; time <= seconds; time += Frame)
        {
            Send(PointerAction.Move, Vector2.Lerp(from, to, (float)(time / seconds)));
            Run(Frame);
        }
        Send(PointerAction.Release, to);
        Run(Frame);
    }

    /// <summary>Takes screenshots in a small and a large window.</summary>
    public void TakePictures(StudioFixture studio, [CallerMemberName] string name = "") => TakePictures(studio, name, new(540, 960), new(1080, 1920));

    /// <summary>Takes screenshots of a screen at the size that it was designed for, and in narrow, wide and large windows.</summary>
    public void TakeScreenPictures(StudioFixture studio, [CallerMemberName] string name = "") =>
        TakePictures(studio, name, new(540, 960), new(400, 960), new(1280, 720), new(1080, 1920));

    public void Dispose()
    {
        Host.Dispose();
        _hostScope.Dispose();
    }

    /// <summary>Shows an empty page, to which tests can add elements.</summary>
    public SceneObject AddPage() => Host.Build("Page", page =>
    {
        page.Add(new Canvas { Order = 2000 });
        page.Add(new Image { Color = Color.Parse("#9CBB9E") });
        page.Rectangle!.Stretch();
    });

    public void TakePictures(StudioFixture studio, string name, params Vector2[] windows)
    {
        var originalSize = Host.Display.Size;
        foreach (var size in windows)
        {
            Host.Display.Resize(size);
            // Elements that follow others only find their new position in the next frame.
            Host.Advance(0);
            studio.SaveScreenshot(Host, $"{name}_{size.X}x{size.Y}");
        }
        Host.Display.Resize(originalSize);
    }

    /// <summary>Returns the centre of the topmost element with the given text or name. Throws if it is missing or covered.</summary>
    private Vector2 FindPosition(string textOrName)
    {
        Host.Interface.Arrange();
        var found = Find(textOrName) ?? throw new ArgumentException($"'{textOrName}' is not visible.", nameof(textOrName));
        var position = found.Rectangle!.Bounds.Centre;
        var touched = Host.Interface.HitTest(position)?.Object;
        for (var above = found; above != touched; above = above.Parent)
        {
            if (above == null)
                throw new ArgumentException($"'{textOrName}' is covered by '{touched?.Name}'.", nameof(textOrName));
        }
        return position;
    }

    /// <summary>Returns the topmost active element with the given text or name, or null.</summary>
    public SceneObject? Find(string textOrName) =>
        Host.Scenes.Reverse().SelectMany(static scene => scene.Roots.Reverse()).Select(root => Find(root, textOrName)).FirstOrDefault(root => root != null);

    /// <summary>Returns all components of a type on active objects.</summary>
    public List<T> FindAll<T>() where T : class
    {
        var found = new List<T>();
        foreach (var root in Host.Scenes.SelectMany(static scene => scene.Roots))
            root.CollectBelow(found);
        return found;
    }

    private static SceneObject? Find(SceneObject root, string textOrName)
    {
        if (!root.ActiveSelf)
            return null;
        foreach (var child in root.Children.Reverse())
        {
            if (Find(child, textOrName) is { } found)
                return found;
        }
        return root.Name == textOrName || root.Get<Text>()?.Content == textOrName ? root : null;
    }

    private sealed class Clock(TestWindow window) : TimeProvider
    {
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override DateTimeOffset GetUtcNow() => window.Now;

        // The device was switched on when the test started.
        public override long GetTimestamp() => (window.Now - Start).Ticks;
    }

    private sealed class Network(TestWindow window) : IWebClient
    {
        public bool IsReachable => window.IsOnline;

        public Task<WebResponse> Send(WebRequest request, CancellationToken token = default) =>
            Task.FromResult(window.Web?.Invoke(request) ?? new WebResponse(0, [], "There is no network."));
    }
}
