/*
 * Makes log listeners, component hooks, event handlers and drawing code throw on purpose, then
 * checks what still ran. The evidence is in _log, which collects log entries and handler calls in
 * the order they happen, together with counts of frames and drawn quads. The small components and
 * the failing writer at the end supply the errors, while TestScreen supplies a host with a page
 * for the tests that need an interface.
 */
using System.Numerics;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests.Interface;
using Logging;

namespace Engine.Tests;

/// <summary>Tests that an error only affects the object that causes it.</summary>
public sealed class ErrorIsolationTests
{
    private readonly List<string> _log = [];

    [Fact]
    public void Game_keeps_running_if_a_log_listener_throws_or_the_disk_is_full()
    {
        // Every line written to this writer fails, yet the listeners below must still receive the
        // entries.
        var log = new Log(new FullDisk());
        using var host = new EngineHost(new HostSettings { Log = log });
        // Comes first, so the recording listener at the end is reached only if each listener is
        // guarded on its own.
        log.Received += _ => throw new InvalidOperationException("listener");
        // Writes to the log while an entry is being delivered. No "received" text is expected
        // below, so such nested entries are not passed to the listeners, which would otherwise go
        // on without end.
        log.Received += entry => log.Write(LogKind.Info, $"received {entry.Text}");
        log.Received += entry => _log.Add(entry.Text);
        var frames = 0;
        host.Create("Broken").Add(new FrameCallback(() => throw new InvalidOperationException("hook")));
        host.Create("Sound").Add(new FrameCallback(() => frames++));

        host.Advance(0.01);
        host.Advance(0.01);

        Assert.Equal(2, frames);
        // A failing OnFrame is logged in each frame, hence two entries for two frames.
        Assert.Equal(["InvalidOperationException: hook", "InvalidOperationException: hook"], _log);
    }

    [Fact]
    public void Exception_in_a_window_event_handler_does_not_affect_other_handlers()
    {
        using var screen = new TestScreen();
        var host = screen.Host;
        // The type of the context shows which part of the host reported the exception.
        host.Log.Received += entry => _log.Add($"{entry.Text} {entry.Context?.GetType().Name}");
        host.Interface.KeyPressed += _ => throw new InvalidOperationException("key");
        host.Interface.KeyPressed += key => _log.Add(key);
        host.Display.Resized += static () => throw new InvalidOperationException("size");
        host.Application.Paused += static _ => throw new InvalidOperationException("pause");

        host.Interface.PressKey("F5");
        host.Display.Resize(new Vector2(10, 10));
        host.Application.SetPaused(true);

        // "F5" right after the first error shows that the second key handler ran although the one
        // before it threw.
        Assert.Equal(
            ["InvalidOperationException: key InterfaceRoot", "F5", "InvalidOperationException: size Display", "InvalidOperationException: pause Application"], _log);
    }

    [Fact]
    public void Broken_graphic_is_logged_only_once_and_the_rest_is_still_drawn()
    {
        using var screen = new TestScreen();
        var host = screen.Host;
        host.Log.Received += entry => _log.Add($"{entry.Text} {(entry.Context as Component)?.Object.Name}");
        var text = TestScreen.Add<Text>(screen.Page, 0, 0, 100, 100);
        text.Object.Name = "Title";
        var row = TestScreen.Add<Stack>(screen.Page, 0, 0, 100, 100);
        var cell = (Text)row.Object.CreateChild("Cell").Add(new Text { FitsWidth = true });
        // Lets one frame pass with intact texts, so that the errors can only come from the change
        // below.
        host.Advance(0.01);
        text.Content = cell.Content = null!;
        host.Create("Ghost").Add(new ThrowingStageItem());
        host.Create("Camera").Add<Camera>();
        // Added after everything that breaks, and the only thing expected to be drawn.
        TestScreen.Add<Image>(screen.Page, 0, 0, 100, 100);
        var drawList = new DrawList();

        for (var i = 0; i < 3; i++)
        {
            host.Advance(0.01);
            host.Draw(drawList);
        }

        // The same list is used for three draws and still holds one quad, so the count covers only
        // the last draw.
        Assert.Equal(1, drawList.QuadCount);
        // Three frames give one entry for each broken object. The last word of a line is the
        // object's name, and sorting keeps the test independent of the order of errors.
        Assert.Equal(["Cell", "Ghost", "Title"], _log.Select(static line => line.Split(' ')[^1]).Order());
    }

    private sealed class FrameCallback(Action onFrame) : Component
    {
        protected override void OnFrame() => onFrame();
    }

    /// <summary>
    /// Joins the stage while enabled, so that Host.Draw reaches its failing Draw method.
    /// </summary>
    private sealed class ThrowingStageItem : Component, IStageItem
    {
        public int Layer => 0;

        public float Depth => 0;

        public void Draw(DrawList drawList, Camera camera, float scale) => throw new InvalidOperationException("ghost");

        protected override void OnEnabled() => Host.Stage.Add(this);

        protected override void OnDisabled() => Host.Stage.Remove(this);
    }

    private sealed class FullDisk : StringWriter
    {
        public override void WriteLine(string? value) => throw new IOException("No space left on device");
    }
}
