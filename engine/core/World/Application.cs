using System.Diagnostics;
using Engine.Loop;
using Engine.Scenes;

namespace Engine.Services;

/// <summary>
/// The program as its system sees it: at rest, in front, about to end. Components hear of it through their hooks,
/// everybody else through the events here.
/// </summary>
public sealed class Application
{
    // Enough for the last requests, and too little to make anybody wait.
    private const double QuitTimeout = 2;

    private readonly EngineHost _host;
    private double _quitTime = double.PositiveInfinity;
    private Task _exitWork = Task.CompletedTask;

    internal Application(EngineHost host) => _host = host;

    /// <summary>The name under which players know the program.</summary>
    public string Name => _host.Settings.Name;

    /// <summary>The name that tells the program from all others, such as "com.example.game".</summary>
    public string Identifier => _host.Settings.Identifier;

    /// <summary>Two to four numbers with dots between them.</summary>
    public string Version => _host.Settings.Version;

    /// <summary>Whether the window is minimised, or the program about to end.</summary>
    public bool IsPaused { get; private set; }

    /// <summary>Whether the window takes what is typed.</summary>
    public bool Focused { get; private set; } = true;

    /// <summary>How many pictures a second are wanted; a minimised window makes do with a few.</summary>
    public int FrameRate
    {
        get;
        set => field = Math.Clamp(value, 1, 1000);
    } = 60;

    /// <summary>Whether the program was asked to end and has nothing more to say to other machines.</summary>
    public bool Ended => _host.RealTime >= _quitTime && _exitWork.IsCompleted && (_host.Web.Pending == 0 || _host.RealTime >= _quitTime + QuitTimeout);

    /// <summary>Raised with true when the program comes to rest (minimised or about to end), with false when it is back.</summary>
    public event Action<bool>? Paused;

    /// <summary>Raised when the window begins or ceases to take what is typed; the game goes on either way.</summary>
    public event Action<bool>? FocusChanged;

    /// <summary>Raised once, before the program ends: the last moment for requests to other machines.</summary>
    public event Action? Quitting;

    /// <summary>Tells everybody that the program ends. Whoever advances the host does so until <see cref="Ended"/>.</summary>
    public void Quit()
    {
        if (!double.IsPositiveInfinity(_quitTime))
            return;
        _quitTime = _host.RealTime;
        SetPaused(true);
        CallHooks(LifecycleHook.Quitting, static c => c.OnQuitting());
        _host.Raise(Quitting, this);
    }

    /// <summary>Puts the end off until some work is done. Whoever asks for it sees to it that this takes no long time.</summary>
    public void DelayExitUntil(Task work) => _exitWork = Task.WhenAll(_exitWork, work);

    /// <summary>Quits and gives the last requests a moment, for those who cannot go on advancing the host themselves.</summary>
    public void QuitAndWait()
    {
        const int FrameMilliseconds = 20;
        Quit();
        for (var last = Stopwatch.GetTimestamp(); !Ended;)
        {
            Thread.Sleep(FrameMilliseconds);
            var now = Stopwatch.GetTimestamp();
            // As long as it took: on a busy machine nobody shall wait longer than what is still to do may take.
            _host.Advance(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
        }
    }

    /// <summary>Reports from the window that it was minimised or restored.</summary>
    public void SetPaused(bool paused)
    {
        if (paused == IsPaused)
            return;
        IsPaused = paused;
        // Meanwhile the player may have set up the system otherwise, or be in another time zone.
        Region.UpdateInfo();
        CallHooks(LifecycleHook.Paused, c => c.OnPaused(paused));
        _host.Raise(Paused, paused, this);
    }

    /// <summary>Reports from the window whether it takes what is typed.</summary>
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
