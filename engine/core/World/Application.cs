using System.Diagnostics;
using Engine.Loop;
using Engine.Scenes;

namespace Engine.Services;

/// <summary>
/// The program's state as the operating system sees it: paused, in focus or about to exit. Components are notified through their
/// hooks, and other code through events.
/// </summary>
public sealed class Application
{
    // How many seconds web requests can delay the exit. A longer wait would annoy players.
    private const double QuitTimeout = 2;

    private readonly EngineHost _host;
    private double _quitTime = double.PositiveInfinity;
    private Task _exitWork = Task.CompletedTask;

    internal Application(EngineHost host) => _host = host;

    /// <summary>The program's name, as players see it.</summary>
    public string Name => _host.Settings.Name;

    /// <summary>The unique name of the program, such as "com.example.game".</summary>
    public string Identifier => _host.Settings.Identifier;

    /// <summary>The version that players see, such as "1.0.0".</summary>
    public string Version => _host.Settings.Version;

    /// <summary>Whether the window is minimised or the program is about to exit.</summary>
    public bool IsPaused { get; private set; }

    /// <summary>Whether the window has the keyboard focus.</summary>
    public bool Focused { get; private set; } = true;

    /// <summary>The requested number of frames per second while the window is not minimised.</summary>
    public int FrameRate
    {
        get;
        set => field = Math.Clamp(value, 1, 1000);
    } = 60;

    /// <summary>
    /// Whether the program can exit: <see cref="Quit"/> was called, the tasks of <see cref="DelayExitUntil"/> are complete, and all
    /// web requests have completed or taken too long.
    /// </summary>
    public bool Ended => _host.RealTime >= _quitTime && _exitWork.IsCompleted && (_host.Web.Pending == 0 || _host.RealTime >= _quitTime + QuitTimeout);

    /// <summary>Raised with the new value when <see cref="IsPaused"/> changes.</summary>
    public event Action<bool>? Paused;

    /// <summary>Raised when the window gains or loses the keyboard focus. The game continues in either case.</summary>
    public event Action<bool>? FocusChanged;

    /// <summary>Raised once, before the program exits. Send any last requests here.</summary>
    public event Action? Quitting;

    /// <summary>
    /// Notifies components and listeners that the program is about to exit. The host must still be advanced until
    /// <see cref="Ended"/> is true.
    /// </summary>
    public void Quit()
    {
        if (!double.IsPositiveInfinity(_quitTime))
            return;
        _quitTime = _host.RealTime;
        SetPaused(true);
        CallHooks(LifecycleHook.Quitting, static c => c.OnQuitting());
        _host.Raise(Quitting, this);
    }

    /// <summary>Delays the exit until a task completes. There is no timeout, so the task needs its own.</summary>
    public void DelayExitUntil(Task work) => _exitWork = Task.WhenAll(_exitWork, work);

    /// <summary>Quits and advances the host until <see cref="Ended"/> is true. For callers that no longer advance the host themselves.</summary>
    public void QuitAndWait()
    {
        const int FrameMilliseconds = 20;
        Quit();
        for (var last = Stopwatch.GetTimestamp(); !Ended;)
        {
            Thread.Sleep(FrameMilliseconds);
            var now = Stopwatch.GetTimestamp();
            // Advances by the time that has actually passed. Otherwise, the timeout would take longer on a busy computer.
            _host.Advance(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
        }
    }

    /// <summary>The window calls this when it is minimised or restored.</summary>
    public void SetPaused(bool paused)
    {
        if (paused == IsPaused)
            return;
        IsPaused = paused;
        // The player may have changed the time zone or other system settings while the window was minimised.
        Region.UpdateInfo();
        CallHooks(LifecycleHook.Paused, c => c.OnPaused(paused));
        _host.Raise(Paused, paused, this);
    }

    /// <summary>The window calls this when it gains or loses the keyboard focus.</summary>
    public void SetFocused(bool focused)
    {
        if (focused == Focused)
            return;
        Focused = focused;
        CallHooks(LifecycleHook.FocusChanged, c => c.OnFocusChanged(focused));
        _host.Raise(FocusChanged, focused, this);
    }

    private void CallHooks(LifecycleHook hook, Action<Component> call)
    {
        List<Component> all = [];
        foreach (var root in _host.Scenes.SelectMany(static scene => scene.Roots))
            root.CollectBelow(all);
        foreach (var component in all)
        {
            if (component.HookSet.Has(hook) && component.Running)
                _host.CallSafely(component, call);
        }
    }
}
