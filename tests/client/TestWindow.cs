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

/// <summary>A host without a window: tests turn its time, touch what is to be seen and take pictures of it.</summary>
public abstract class TestWindow : IDisposable
{
    private const double Frame = 1 / 60.0;

    // From one look at a condition to the next.
    private const double CheckInterval = 0.1;

    private static readonly DateTime Start = new(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc);

    private readonly HostScope _hostScope;
    private double _sleptSeconds;

    /// <param name="web">Answers requests; without it there is no network.</param>
    /// <param name="folder">Where the game keeps what it shall remember the next time.</param>
    protected TestWindow(IWebClient? web = null, string? folder = null)
    {
        Host = new EngineHost(new HostSettings { Clock = new Clock(this), Web = web ?? new Network(this), DataFolder = folder });
        // This machine has heard the right time since it was switched on.
        Host.Preferences.Set("AppDateTimeServerOffset", "00:00:00");
        Host.Preferences.Set("AppDateTimeBoot", Start.ToString("G", CultureInfo.InvariantCulture));
        Host.Log.Received += entry => Errors.AddRange(entry.Error is { } error ? [error] : []);
        Host.Seed(1);
        _hostScope = Host.Enter();
    }

    public EngineHost Host { get; }

    /// <summary>Whatever went wrong.</summary>
    public List<Exception> Errors { get; } = [];

    /// <summary>Whether there seems to be a way to the game's servers.</summary>
    public bool IsOnline { get; set; } = true;

    /// <summary>What the network answers, if the test has no web client of its own; null for nothing.</summary>
    public Func<WebRequest, WebResponse?>? Web { get; set; }

    /// <summary>The time of day in the game, which only passes when tests let it.</summary>
    public DateTime Now => Start.AddSeconds(Host.Time + _sleptSeconds);

    /// <summary>Lets time pass frame by frame.</summary>
    public void Run(double seconds)
    {
        for (var left = seconds; left > 1e-6; left -= Frame)
            Advance(Math.Min(left, Frame));
    }

    /// <summary>Lets one frame pass.</summary>
    protected virtual void Advance(double seconds) => Host.Advance(seconds);

    /// <summary>Lets time pass while the machine sleeps, and the game with it.</summary>
    public void Sleep(double seconds) => _sleptSeconds += seconds;

    /// <summary>Lets time pass until something is so; fails when that takes longer than allowed.</summary>
    public void RunUntil(Func<bool> condition, double within)
    {
        for (var left = within; !condition(); left -= CheckInterval)
        {
            Assert.True(left > 0, $"It did not happen within {within} seconds.");
            Run(CheckInterval);
        }
    }

    /// <summary>Taps on what is seen with a text on it, or under a name, and lets it answer.</summary>
    public void Tap(string textOrName) => Tap(FindPosition(textOrName));

    public void Tap(Vector2 position)
    {
        Send(PointerAction.Press, position);
        Send(PointerAction.Release, position);
        Run(2 * Frame);
    }

    /// <summary>Taps on something if it is there.</summary>
    public void TryTap(string textOrName)
    {
        if (Find(textOrName) != null)
            Tap(textOrName);
    }

    public void Send(PointerAction action, Vector2 position) => Host.Interface.Pointer.Send(new PointerInput(action, position));

    /// <summary>Moves a pressed finger over the screen in a number of seconds.</summary>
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

    /// <summary>Keeps pictures of what is seen now, as a small and a large window show it.</summary>
    public void TakePictures(StudioFixture studio, [CallerMemberName] string name = "") => TakePictures(studio, name, new(540, 960), new(1080, 1920));

    /// <summary>Keeps pictures of a screen in windows of all shapes: as designed, narrow, wide and large.</summary>
    public void TakeScreenPictures(StudioFixture studio, [CallerMemberName] string name = "") =>
        TakePictures(studio, name, new(540, 960), new(400, 960), new(1280, 720), new(1080, 1920));

    public void Dispose()
    {
        Host.Dispose();
        _hostScope.Dispose();
    }

    /// <summary>Shows an empty parchment for tests to fill.</summary>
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
            // What follows something else finds its new place in the next frame.
            Host.Advance(0);
            studio.SaveScreenshot(Host, $"{name}_{size.X}x{size.Y}");
        }
        Host.Display.Resize(originalSize);
    }

    /// <summary>The middle of the topmost thing that shows a text or has a name.</summary>
    private Vector2 FindPosition(string textOrName)
    {
        Host.Interface.Arrange();
        var found = Find(textOrName) ?? throw new ArgumentException($"'{textOrName}' is not there.", nameof(textOrName));
        var position = found.Rectangle!.Bounds.Centre;
        var touched = Host.Interface.HitTest(position)?.Object;
        for (var above = found; above != touched; above = above.Parent)
        {
            if (above == null)
                throw new ArgumentException($"'{textOrName}' is covered by '{touched?.Name}'.", nameof(textOrName));
        }
        return position;
    }

    /// <summary>The topmost thing that shows a text or has a name, or null.</summary>
    public SceneObject? Find(string textOrName) =>
        Host.Scenes.Reverse().SelectMany(static scene => scene.Roots.Reverse()).Select(root => Find(root, textOrName)).FirstOrDefault(root => root != null);

    /// <summary>All shown components of a kind.</summary>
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

        // The machine was switched on when the test began.
        public override long GetTimestamp() => (window.Now - Start).Ticks;
    }

    private sealed class Network(TestWindow window) : IWebClient
    {
        public bool IsReachable => window.IsOnline;

        public Task<WebResponse> Send(WebRequest request, CancellationToken token = default) => Task.FromResult(window.Web?.Invoke(request) ?? new WebResponse(0, [], "There is no network."));
    }
}
