using System.Runtime.CompilerServices;
using Engine.Loop;
using Engine.Phone;
using Engine.Scenes;
using Engine.Services;
using Logging;

namespace Engine;

/// <summary>
/// One running world: its scenes, loop, clocks and services. Any number of hosts live side by side in a process;
/// <see cref="Advance"/> is the only thing that moves one.
/// </summary>
public sealed partial class EngineHost : IDisposable
{
    /// <summary>Seconds by which all that is due may come early: sums of 1/60 s would else slip into the next frame.</summary>
    internal const double Grace = 5e-7;

    private static readonly AsyncLocal<EngineHost?> Inherited = new();

    [ThreadStatic]
    private static EngineHost? _current;

    private readonly ExecutionContext? _context;
    private readonly List<Scene> _scenes = [];
    private readonly Dictionary<string, List<SceneObject>> _tagged = [];
    private readonly List<SceneObject> _doomed = [];
    private readonly List<(SceneObject Target, double Time)> _condemned = [];
    private readonly ConditionalWeakTable<object, Exception> _faulty = [];
    private readonly double _step;
    private double _unspent;

    public EngineHost(HostSettings? settings = null)
    {
        Settings = settings ?? new HostSettings();
        // Single precision cannot hold 1/60 exactly; the difference would add up until a frame goes without its step.
        var perSecond = Math.Round(1.0 / StepLength);
        _step = (float)(1 / perSecond) == StepLength ? 1 / perSecond : StepLength;
        Log = Settings.Log ?? new Log(Console.Out);
        _context = CaptureContext();
        Application = new Application(this);
        StartUp = new StartUp(this);
        Phone = new PhoneClasses(this);
        Loop = new ComponentLoop(this);
        Routines = new RoutineRunner(this);
        MainScene = GetScene("Main");
    }

    /// <summary>The host that the running code works for, also on other threads, or null.</summary>
    public static EngineHost? Current => _current ?? Inherited.Value;

    public HostSettings Settings { get; }

    /// <summary>The scene that takes what is created without naming one.</summary>
    public Scene MainScene { get; }

    /// <summary>Takes what the host's code logs, and every error that a callback threw.</summary>
    public Log Log { get; }

    public RoutineRunner Routines { get; }

    /// <summary>Seconds since the start, frame by frame.</summary>
    public double Time { get; private set; }

    /// <summary>The length of this frame in seconds.</summary>
    public float FrameTime { get; private set; }

    /// <summary>The time of the latest fixed step.</summary>
    public double StepTime { get; private set; }

    /// <summary>The length of a fixed step in seconds.</summary>
    public float StepLength => Settings.StepLength;

    public long FrameCount { get; private set; }

    /// <summary>Raised at the start of a frame: hand received network messages on.</summary>
    public event Action? Receiving;

    /// <summary>Raised when all work of a frame is done and its destroyed objects are gone: draw it.</summary>
    public event Action? Drawing;

    /// <summary>Raised at the end of a frame: hand encoded messages to the network.</summary>
    public event Action? Sending;

    internal ComponentLoop Loop { get; }

    /// <summary>Runs one frame of the given length, with all fixed steps that fall due in it.</summary>
    public void Advance(double seconds)
    {
        using var _ = Enter();
        FrameTime = (float)seconds;
        Time += seconds;
        FrameCount++;
        _interface?.Pointer.Update();
        Raise(Receiving);
        _unspent += seconds;
        while (_unspent >= _step - Grace)
        {
            _unspent -= _step;
            Step();
        }
        Loop.StartWaiting();
        Loop.Frame();
        Work.Run();
        Routines.Run();
        Tweens.Run();
        Loop.Animate();
        Loop.LateFrame();
        BuryDoomed();
        _interface?.Arrange();
        Raise(Drawing);
        Routines.Run(endOfFrame: true);
        Raise(Sending);
    }

    /// <summary>Makes this host the current one until the result is disposed.</summary>
    public Scope Enter()
    {
        var former = new Scope(_current, SynchronizationContext.Current, ExecutionContext.Capture());
        _current = this;
        SynchronizationContext.SetSynchronizationContext(Work);
        if (_context != null)
            ExecutionContext.Restore(_context);
        return former;
    }

    /// <summary>The scene with a name, created on first use.</summary>
    public Scene GetScene(string name)
    {
        if (FindScene(name) is { } loaded)
            return loaded;
        var scene = new Scene(this, name);
        _scenes.Add(scene);
        return scene;
    }

    /// <summary>The scene with a name if it is loaded, or null.</summary>
    public Scene? FindScene(string name) => _scenes.Find(s => s.Name == name);

    /// <summary>Destroys a scene and all that lives in it; nothing happens when it is not loaded.</summary>
    public void Unload(string name)
    {
        if (FindScene(name) is not { } scene)
            return;
        _scenes.Remove(scene);
        using var _ = Enter();
        while (scene.Roots.Count > 0)
            scene.Roots[^1].DestroyNow();
    }

    /// <summary>Creates an active, finished object: components that are added to it come to life at once.</summary>
    public SceneObject Create(string name, Scene? scene = null, SceneObject? parent = null)
    {
        var created = new SceneObject(parent?.Scene ?? scene ?? MainScene, name, parent, active: true);
        created.Complete();
        return created;
    }

    /// <summary>Builds a whole tree first and runs its creation hooks afterwards, all inside this call.</summary>
    public SceneObject Build(string name, Action<SceneObject> fill, Scene? scene = null, SceneObject? parent = null, bool active = true)
    {
        using var _ = Enter();
        var built = new SceneObject(parent?.Scene ?? scene ?? MainScene, name, parent, active);
        fill(built);
        built.Complete();
        return built;
    }

    /// <summary>The first object with a tag, or null.</summary>
    public SceneObject? FindByTag(string tag) => _tagged.TryGetValue(tag, out var found) && found.Count > 0 ? found[0] : null;

    /// <summary>The first active object with a name in all scenes, or null.</summary>
    public SceneObject? Find(string name)
    {
        foreach (var scene in _scenes)
        {
            foreach (var root in scene.Roots)
            {
                if (root.Active && (root.Name == name ? root : root.Find(name, alsoInactive: false)) is { } found)
                    return found;
            }
        }
        return null;
    }

    /// <summary>The first running component of a type, or with a capability given as an interface, in all scenes; or null.</summary>
    public T? Find<T>() where T : class
    {
        foreach (var scene in _scenes)
        {
            foreach (var root in scene.Roots)
            {
                if (root.GetBelow<T>() is { } found)
                    return found;
            }
        }
        return null;
    }

    /// <summary>Logs an error that a callback threw, with the component it came from.</summary>
    public void Report(Exception error, object? source = null) => Log.Write(error, source);

    /// <summary>Logs the first error of something that is called again for every picture.</summary>
    internal void ReportOnce(Exception error, object source)
    {
        if (_faulty.TryAdd(source, error))
            Report(error, source);
    }

    /// <summary>Refuses to let another thread, which works for this host, change its objects.</summary>
    internal void CheckThread()
    {
        if (_current != this && Inherited.Value == this)
            throw new InvalidOperationException("Only the host's own thread may change its objects; await SwitchToMainThread, or hand the work over with Post.");
    }

    public void Dispose()
    {
        using var _ = Enter();
        Work.Cancel();
        Routines.StopAll();
        while (_scenes.Count > 0)
            Unload(_scenes[^1].Name);
        DisposeServices();
    }

    /// <summary>
    /// The way in for everything that comes from outside a frame, such as the window or the network: each handler runs as
    /// work of this host, and an error in one is logged with its source.
    /// </summary>
    public void Raise(Action? handlers, object? source = null)
    {
        if (_current != this && handlers != null)
        {
            using var _ = Enter();
            Raise(handlers, source);
            return;
        }
        foreach (var handler in Delegate.EnumerateInvocationList(handlers))
        {
            try
            {
                handler();
            }
            catch (Exception error)
            {
                Report(error, source);
            }
        }
    }

    /// <inheritdoc cref="Raise(Action?, object?)"/>
    public void Raise<T>(Action<T>? handlers, T value, object? source = null)
    {
        if (_current != this && handlers != null)
        {
            using var _ = Enter();
            Raise(handlers, value, source);
            return;
        }
        foreach (var handler in Delegate.EnumerateInvocationList(handlers))
        {
            try
            {
                handler(value);
            }
            catch (Exception error)
            {
                Report(error, source);
            }
        }
    }

    internal void Guard(Component component, Action<Component> callback)
    {
        if (_current != this)
        {
            using var _ = Enter();
            Guard(component, callback);
            return;
        }
        try
        {
            callback(component);
        }
        catch (Exception error)
        {
            Report(error, component);
        }
    }

    internal void AddTag(string tag, SceneObject target)
    {
        if (!_tagged.TryGetValue(tag, out var found))
            _tagged.Add(tag, found = []);
        found.Add(target);
    }

    internal void Untag(string tag, SceneObject target) => _tagged[tag].Remove(target);

    internal void Doom(SceneObject target, float delay)
    {
        CheckThread();
        if (delay <= 0)
            _doomed.Add(target);
        else
            _condemned.Add((target, StepTime + delay));
    }

    private void Step()
    {
        StepTime += _step;
        Loop.StartWaiting();
        Loop.Step(_scenes);
        for (var i = 0; i < _scenes.Count; i++)
            _scenes[i].FinishTick();
        BuryDoomed();
    }

    private void BuryDoomed()
    {
        for (var i = _condemned.Count - 1; i >= 0; i--)
        {
            if (_condemned[i].Time > StepTime + Grace)
                continue;
            _doomed.Add(_condemned[i].Target);
            _condemned.RemoveAt(i);
        }
        for (var i = 0; i < _doomed.Count; i++)
            _doomed[i].DestroyNow();
        _doomed.Clear();
    }


    /// <summary>The surroundings that let work on other threads know its host; made once, so that frames need not.</summary>
    private ExecutionContext? CaptureContext()
    {
        var former = Inherited.Value;
        Inherited.Value = this;
        var context = ExecutionContext.Capture();
        Inherited.Value = former;
        return context;
    }

    /// <summary>Gives the thread back to those who had it before.</summary>
    public readonly struct Scope(EngineHost? host, SynchronizationContext? synchronization, ExecutionContext? context) : IDisposable
    {
        public void Dispose()
        {
            if (context != null)
                ExecutionContext.Restore(context);
            SynchronizationContext.SetSynchronizationContext(synchronization);
            _current = host;
        }
    }
}

/// <summary>What a host is set up with.</summary>
public sealed record HostSettings
{
    /// <summary>The name under which players know the program.</summary>
    public string Name { get; init; } = "Game";

    /// <summary>The name that tells the program from all others.</summary>
    public string Identifier { get; init; } = "com.example.game";

    /// <summary>Two to four numbers with dots between them.</summary>
    public string Version { get; init; } = "1.0.0";

    /// <summary>Seconds of one fixed step: 1/60 with a presentation, 0.1 where only ticks matter.</summary>
    public float StepLength { get; init; } = 1f / 60;

    /// <summary>Takes the host's log; without one its lines go to the console.</summary>
    public Log? Log { get; init; }

    /// <summary>Where the program keeps its files; without it they last as long as the host.</summary>
    public string? DataFolder { get; init; }

    /// <summary>Where files are that come with the program and are read as they are; "resources" in the content unless given.</summary>
    public string? ResourcesFolder { get; init; }

    /// <summary>Tells what the player's machine takes for the time of day.</summary>
    public TimeProvider Clock { get; init; } = TimeProvider.System;

    /// <summary>Reaches other machines.</summary>
    public IWebClient Web { get; init; } = new HttpWebClient();

    /// <summary>The player's desktop.</summary>
    public IShell Shell { get; init; } = new QuietShell();
}
