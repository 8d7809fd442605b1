using System.Runtime.CompilerServices;
using Engine.Interface;
using Engine.Loop;
using Engine.Phone;
using Engine.Scenes;
using Engine.Services;
using Logging;

namespace Engine;

/// <summary>
/// One running world: its time, its objects, and the program around them. Any number of hosts live side by side in a
/// process, and <see cref="Advance"/> is the only thing that moves one. Objects and routines belong to the thread that
/// does so; waiting, posting, preferences, requests, phone classes and the log are open to all threads. What else a host
/// has, such as an interface or tweens, it is given by those who bring it, with <see cref="Service{T}(Func{EngineHost, T})"/>.
/// </summary>
public sealed class EngineHost : IDisposable
{
    /// <summary>Seconds by which all that is due may come early: sums of 1/60 s would else slip into the next frame.</summary>
    internal const double TimeTolerance = 5e-7;

    private readonly HostContext _context;
    private readonly ServiceSet<EngineHost> _services;
    private readonly DataFolder _folder;
    private readonly ConditionalWeakTable<object, Exception> _reportedErrors = [];
    private readonly double _step;
    private double _accumulatedTime;

    public EngineHost(HostSettings? settings = null)
    {
        Settings = settings ?? new HostSettings();
        // Single precision cannot hold 1/60 exactly; the difference would add up until a frame goes without its step.
        var perSecond = Math.Round(1.0 / StepLength);
        _step = (float)(1 / perSecond) == StepLength ? 1 / perSecond : StepLength;
        Log = Settings.Log ?? new Log(Console.Out);
        Work = new HostSynchronizationContext(this);
        _context = new HostContext(this, Log, Work);
        _services = new ServiceSet<EngineHost>(this);
        _folder = new DataFolder(Settings.DataFolder);
        Loop = new ComponentLoop(this);
        Routines = new RoutineRunner(this);
        Scenes = new SceneSet(this);
        MainScene = Scenes.Get("Main");
        Display = new Display(this);
        Web = new HostWebClient(Settings.Web);
        Application = new Application(this);
        StartUp = new StartUp(this);
        Phone = new PhoneClasses(this);
    }

    /// <summary>Raised first of all in a frame: take over what the player did.</summary>
    public event Action? ReadingInput;

    /// <summary>Raised at the start of a frame: hand received network messages on.</summary>
    public event Action? Receiving;

    /// <summary>Raised when components, awaited work and routines have had their turn: move on what changes by itself.</summary>
    public event Action? Moving;

    /// <summary>Raised when all work of a frame is done and its destroyed objects are gone: put in its place what will be drawn.</summary>
    public event Action? Arranging;

    /// <summary>Raised when everything is in its place: draw it.</summary>
    public event Action? Drawing;

    /// <summary>Raised at the end of a frame: hand encoded messages to the network.</summary>
    public event Action? Sending;

    /// <summary>The host that the running code works for, also on other threads, or null.</summary>
    public static EngineHost? Current => (EngineHost?)HostContext.Current?.Host;

    public HostSettings Settings { get; }

    /// <summary>The program as its system sees it.</summary>
    public Application Application { get; }

    /// <summary>What runs once at the start of the program.</summary>
    public StartUp StartUp { get; }

    /// <summary>The scenes that are loaded, in the order in which they were.</summary>
    public SceneSet Scenes { get; }

    /// <summary>The scene that takes what is created without naming one.</summary>
    public Scene MainScene { get; }

    /// <summary>The screen that this host is shown on.</summary>
    public Display Display { get; }

    public RoutineRunner Routines { get; }

    /// <summary>Takes what the host's code logs, and every error that a callback threw.</summary>
    public Log Log { get; }

    /// <summary>The folder for what the program keeps; without one in the settings it is gone with the host.</summary>
    public string DataFolder => _folder.Path;

    /// <summary>What the player's machine remembers.</summary>
    public Preferences Preferences => Service(static host => new Preferences(Path.Combine(host.DataFolder, "preferences.json")));

    /// <summary>Files that come with the program and are read as they are.</summary>
    public Resources Resources => Service(static host => new Resources(host.Settings.ResourcesFolder ?? Path.Combine(ContentFolder.Path, "resources")));

    /// <summary>Sends requests to other machines.</summary>
    public HostWebClient Web { get; }

    public IShell Shell => Settings.Shell;

    /// <summary>The classes that a phone's system would offer.</summary>
    public PhoneClasses Phone { get; }

    /// <summary>Draws chances and amounts.</summary>
    public Random Random { get; private set; } = new();

    /// <summary>Shuffles and picks, apart from <see cref="Random"/> so that neither disturbs the other's order.</summary>
    public Random ShuffleRandom { get; private set; } = new();

    /// <summary>How fast the host's time goes by: twice as fast at 2, not at all at 0. Frames come as ever.</summary>
    public float TimeScale
    {
        get;
        set => field = Math.Max(value, 0);
    } = 1;

    /// <summary>Seconds of the host's time since the start, frame by frame.</summary>
    public double Time { get; private set; }

    /// <summary>Seconds since the start, whatever <see cref="TimeScale"/> makes of them.</summary>
    public double RealTime { get; private set; }

    /// <summary>The length of this frame in seconds of the host's time.</summary>
    public float FrameTime { get; private set; }

    /// <summary>The length of this frame in seconds, whatever <see cref="TimeScale"/> makes of them.</summary>
    public float RealFrameTime { get; private set; }

    /// <summary>Seconds before this frame that the world has left out, since it goes on from where it was after a long stall.</summary>
    public float SkippedTime { get; private set; }

    /// <summary>The time of the latest fixed step.</summary>
    public double StepTime { get; private set; }

    /// <summary>The length of a fixed step in seconds.</summary>
    public float StepLength => Settings.StepLength;

    public long FrameCount { get; private set; }

    /// <summary>Whether the running code may touch the host's objects.</summary>
    public bool OnMainThread => _context.OnMainThread;

    internal HostSynchronizationContext Work { get; }

    internal ComponentLoop Loop { get; }

    /// <summary>Runs one frame of the given length, with all fixed steps that fall due in it.</summary>
    /// <param name="skipped">Seconds that have passed beside it and are left out.</param>
    public void Advance(double seconds, double skipped = 0)
    {
        // Whichever thread does this is the host's own from now on.
        using var _ = _context.Enter();
        (RealFrameTime, SkippedTime) = ((float)seconds, (float)skipped);
        RealTime += seconds;
        seconds *= TimeScale;
        FrameTime = (float)seconds;
        Time += seconds;
        FrameCount++;
        Raise(ReadingInput);
        Raise(Receiving);
        _accumulatedTime += seconds;
        while (_accumulatedTime >= _step - TimeTolerance)
        {
            _accumulatedTime -= _step;
            Step();
        }
        Loop.StartWaiting();
        Loop.Frame();
        Work.Run();
        Routines.Run();
        Raise(Moving);
        Loop.RunFirstFrames();
        Loop.Animate();
        Loop.LateFrame();
        Scenes.DestroyDue();
        Raise(Arranging);
        Raise(Drawing);
        Routines.Run(endOfFrame: true);
        Raise(Sending);
    }

    /// <summary>Makes this host the current one until the result is disposed.</summary>
    public HostScope Enter()
    {
        CheckThread();
        return _context.Enter();
    }

    /// <summary>The scene with a name, created on first use.</summary>
    public Scene GetScene(string name) => Scenes.Get(name);

    /// <summary>The scene with a name if it is loaded, or null.</summary>
    public Scene? FindScene(string name) => Scenes.Find(name);

    /// <summary>Destroys a scene and all that lives in it; nothing happens when it is not loaded.</summary>
    public void Unload(string name) => Scenes.Unload(name);

    /// <summary>The first active object with a name in all scenes, or null.</summary>
    public SceneObject? Find(string name) => Scenes.FindObject(name);

    /// <summary>The first component of a type, or with a capability given as an interface, on an active object; or null.</summary>
    public T? Find<T>() where T : class => Scenes.FindComponent<T>();

    /// <summary>The first object with a tag, or null.</summary>
    public SceneObject? FindByTag(string tag) => Scenes.FindByTag(tag);

    /// <summary>Creates an active, finished object: components that are added to it come to life at once.</summary>
    public SceneObject Create(string name, Scene? scene = null, SceneObject? parent = null) => Build(name, static _ => { }, scene, parent);

    /// <summary>Builds a whole tree first and runs its creation hooks afterwards, all inside this call.</summary>
    public SceneObject Build(string name, Action<SceneObject> fill, Scene? scene = null, SceneObject? parent = null, bool active = true)
    {
        using var _ = Enter();
        var built = new SceneObject(parent?.Scene ?? scene ?? MainScene, name, parent, active);
        fill(built);
        built.Complete();
        return built;
    }

    /// <summary>Ends in the first frame after a number of milliseconds of the host's time; any thread may wait.</summary>
    public Task Delay(double milliseconds, CancellationToken token = default) => Work.Wait(Time + milliseconds / 1000, null, token);

    /// <summary>Ends in the next frame; any thread may wait for it.</summary>
    public Task NextFrame(CancellationToken token = default) => Work.Wait(0, null, token);

    /// <summary>Ends in the first frame in which a condition holds; it is tested once a frame, from the next one on.</summary>
    public Task Until(Func<bool> condition, CancellationToken token = default) => Work.Wait(0, condition, token);

    /// <summary>Runs something in the host's next frame; any thread may call this.</summary>
    public void Post(Action action) => Work.Post(static state => ((Action)state!)(), action);

    /// <summary>What follows its await runs on the host's own thread: at once if that is running, else in the next frame.</summary>
    public MainThread SwitchToMainThread() => new(this);

    /// <summary>The host's own instance of a class, made when it is first asked for and disposed of with the host.</summary>
    public T Service<T>() where T : class, new() => _services.Get(static _ => new T());

    /// <summary>The host's own instance of a class that needs to know its host.</summary>
    public T Service<T>(Func<EngineHost, T> make) where T : class => _services.Get(make);

    /// <summary>Makes everything that is drawn from now on repeatable.</summary>
    public void Seed(int seed)
    {
        Random = new Random(seed);
        ShuffleRandom = new Random(~seed);
    }

    /// <summary>Logs an error that a callback threw, with the component it came from.</summary>
    public void Report(Exception error, object? source = null) => Log.Write(error, source);

    /// <summary>
    /// The way in for everything that comes from outside a frame, such as the window or the network: each handler runs as
    /// work of this host, and an error in one is logged with its source.
    /// </summary>
    public void Raise(Action? handlers, object? source = null)
    {
        if (!_context.IsEntered && handlers != null)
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
        if (!_context.IsEntered && handlers != null)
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

    public void Dispose()
    {
        using var _ = _context.Enter();
        Work.CancelWaits();
        Routines.StopAll();
        while (Scenes.Count > 0)
            Unload(Scenes[^1].Name);
        _services.Dispose();
        _folder.Dispose();
    }

    internal void CallSafely(Component component, Action<Component> callback)
    {
        if (!_context.IsEntered)
        {
            using var _ = Enter();
            CallSafely(component, callback);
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

    /// <summary>Logs the first error of something that is called again for every picture.</summary>
    internal void ReportOnce(Exception error, object source)
    {
        if (_reportedErrors.TryAdd(source, error))
            Report(error, source);
    }

    /// <inheritdoc cref="HostContext.CheckThread"/>
    internal void CheckThread() => _context.CheckThread();

    private void Step()
    {
        StepTime += _step;
        Loop.StartWaiting();
        Loop.Step(Scenes);
        Scenes.FinishTick();
        Scenes.DestroyDue();
    }
}
