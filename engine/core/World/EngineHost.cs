using System.Runtime.CompilerServices;
using Engine.Interface;
using Engine.Loop;
using Engine.Phone;
using Engine.Scenes;
using Engine.Services;
using Logging;

namespace Engine;

/// <summary>
/// A running world with its objects and its own time, which only passes during <see cref="Advance"/>. A process can have any number of
/// hosts. Objects and routines belong to the thread that calls <see cref="Advance"/>. Other threads can run code there with
/// <see cref="Post"/>. More parts, such as the user interface and tweens, are added with <see cref="Service{T}(Func{EngineHost, T})"/>.
/// </summary>
public sealed class EngineHost : IDisposable
{
    /// <summary>
    /// The number of seconds by which steps, waits and tweens can be early. Without this tolerance, rounding errors could delay them by a
    /// frame.
    /// </summary>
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
        // Single precision cannot represent 1/60 exactly. The difference would add up until there is a frame without a step.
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

    /// <summary>Raised first in each frame, to process the player's input.</summary>
    public event Action? ReadingInput;

    /// <summary>Raised at the start of a frame, to pass on received network messages.</summary>
    public event Action? Receiving;

    /// <summary>Raised after <see cref="Component.OnFrame"/>, async code and routines, to update tweens.</summary>
    public event Action? Moving;

    /// <summary>Raised when components have run and destroyed objects have been removed, to arrange what will be drawn.</summary>
    public event Action? Arranging;

    /// <summary>Raised when everything is in place, to draw it.</summary>
    public event Action? Drawing;

    /// <summary>Raised at the end of a frame, to pass encoded messages to the network.</summary>
    public event Action? Sending;

    /// <summary>The host for which the current code runs, on any thread, or null.</summary>
    public static EngineHost? Current => (EngineHost?)HostContext.Current?.Host;

    public HostSettings Settings { get; }

    /// <summary>The program's state as the operating system sees it.</summary>
    public Application Application { get; }

    /// <summary>Runs code once when the program starts.</summary>
    public StartUp StartUp { get; }

    /// <summary>The loaded scenes, in the order in which they were loaded.</summary>
    public SceneSet Scenes { get; }

    /// <summary>The scene for objects that are created without a scene or parent.</summary>
    public Scene MainScene { get; }

    /// <summary>The screen that shows this host.</summary>
    public Display Display { get; }

    public RoutineRunner Routines { get; }

    /// <summary>The log for the host's code, including exceptions in callbacks.</summary>
    public Log Log { get; }

    /// <summary>The folder for the program's files. By default, this is a temporary folder that is deleted with the host.</summary>
    public string DataFolder => _folder.Path;

    /// <summary>Key-value storage in the <see cref="DataFolder"/>.</summary>
    public Preferences Preferences => Service(static host => new Preferences(Path.Combine(host.DataFolder, "preferences.json")));

    /// <summary>Files that come with the program and are not processed by the engine.</summary>
    public Resources Resources => Service(static host => new Resources(host.Settings.ResourcesFolder ?? Path.Combine(ContentFolder.Path, "resources")));

    /// <summary>Sends HTTP requests.</summary>
    public HostWebClient Web { get; }

    public IShell Shell => Settings.Shell;

    /// <summary>Simulates the native classes of a phone's operating system.</summary>
    public PhoneClasses Phone { get; }

    /// <summary>Random numbers, for example for delays and positions.</summary>
    public Random Random { get; private set; } = new();

    /// <summary>Random numbers, for example for shuffling. Separate from <see cref="Random"/> so that neither changes the other's sequence.</summary>
    public Random ShuffleRandom { get; private set; } = new();

    /// <summary>The speed of the host's time: at 2 it passes twice as fast, and at 0 it stands still. The number of frames does not change.</summary>
    public float TimeScale
    {
        get;
        set => field = Math.Max(value, 0);
    } = 1;

    /// <summary>The host's time in seconds since the start. It changes once per frame.</summary>
    public double Time { get; private set; }

    /// <summary>The number of seconds since the start, regardless of <see cref="TimeScale"/>. Skipped time is not included.</summary>
    public double RealTime { get; private set; }

    /// <summary>The length of this frame in seconds of the host's time.</summary>
    public float FrameTime { get; private set; }

    /// <summary>The length of this frame in real seconds, regardless of <see cref="TimeScale"/>.</summary>
    public float RealFrameTime { get; private set; }

    /// <summary>
    /// The number of seconds that were skipped before this frame. After a long pause, the world continues from where it was instead of
    /// catching up.
    /// </summary>
    public float SkippedTime { get; private set; }

    /// <summary>The time of the latest fixed step.</summary>
    public double StepTime { get; private set; }

    /// <summary>The length of a fixed step in seconds.</summary>
    public float StepLength => Settings.StepLength;

    public long FrameCount { get; private set; }

    /// <summary>Whether the current code may access the host's objects.</summary>
    public bool OnMainThread => _context.OnMainThread;

    internal HostSynchronizationContext Work { get; }

    internal ComponentLoop Loop { get; }

    /// <summary>Runs a frame of the given length, with all fixed steps that are due in it.</summary>
    /// <param name="skipped">The value for <see cref="SkippedTime"/>.</param>
    public void Advance(double seconds, double skipped = 0)
    {
        // Whichever thread calls this becomes the host's own thread.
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

    /// <summary>Makes this the current host until the result is disposed.</summary>
    public HostScope Enter()
    {
        CheckThread();
        return _context.Enter();
    }

    /// <summary>Returns the scene with the given name. Creates it if it is not loaded.</summary>
    public Scene GetScene(string name) => Scenes.Get(name);

    /// <summary>Returns the scene with the given name, or null if it is not loaded.</summary>
    public Scene? FindScene(string name) => Scenes.Find(name);

    /// <summary>Destroys a scene and everything in it. Does nothing if the scene is not loaded.</summary>
    public void Unload(string name) => Scenes.Unload(name);

    /// <summary>Returns the first active object with the given name in any scene, or null.</summary>
    public SceneObject? Find(string name) => Scenes.FindObject(name);

    /// <summary>Returns the first component of the given class or interface on any active object, or null.</summary>
    public T? Find<T>() where T : class => Scenes.FindComponent<T>();

    /// <summary>Returns the first object with the given tag, or null.</summary>
    public SceneObject? FindByTag(string tag) => Scenes.FindByTag(tag);

    /// <summary>Creates an active object without components.</summary>
    public SceneObject Create(string name, Scene? scene = null, SceneObject? parent = null) => Build(name, static _ => { }, scene, parent);

    /// <summary>Builds a tree of objects. When the whole tree exists, runs the creation hooks of the objects that are active.</summary>
    public SceneObject Build(string name, Action<SceneObject> fill, Scene? scene = null, SceneObject? parent = null, bool active = true)
    {
        using var _ = Enter();
        var built = new SceneObject(parent?.Scene ?? scene ?? MainScene, name, parent, active);
        fill(built);
        built.Complete();
        return built;
    }

    /// <summary>Completes in the first frame after the given number of milliseconds of the host's time. Any thread can wait for it.</summary>
    public Task Delay(double milliseconds, CancellationToken token = default) => Work.Wait(Time + milliseconds / 1000, null, token);

    /// <summary>Completes in the next frame. Any thread can wait for it.</summary>
    public Task NextFrame(CancellationToken token = default) => Work.Wait(0, null, token);

    /// <summary>Completes in the first frame in which a condition is true. The condition is tested once per frame, starting with the next one.</summary>
    public Task Until(Func<bool> condition, CancellationToken token = default) => Work.Wait(0, condition, token);

    /// <summary>Runs an action on the host's own thread, in the current or next frame. Any thread can call this.</summary>
    public void Post(Action action) => Work.Post(static state => ((Action)state!)(), action);

    /// <summary>
    /// Await this to continue on the host's own thread: immediately if the code already runs there, otherwise in the current or next
    /// frame.
    /// </summary>
    public MainThread SwitchToMainThread() => new(this);

    /// <summary>Returns the host's own instance of a class, which is created on first use and disposed with the host.</summary>
    public T Service<T>() where T : class, new() => _services.Get(static _ => new T());

    /// <summary>Returns the host's own instance of a class that needs a reference to its host.</summary>
    public T Service<T>(Func<EngineHost, T> make) where T : class => _services.Get(make);

    /// <summary>Seeds <see cref="Random"/> and <see cref="ShuffleRandom"/> so that their numbers are repeatable.</summary>
    public void Seed(int seed)
    {
        Random = new Random(seed);
        ShuffleRandom = new Random(~seed);
    }

    /// <summary>Logs an exception from a callback, with the object that it came from.</summary>
    public void Report(Exception error, object? source = null) => Log.Write(error, source);

    /// <summary>
    /// Calls all handlers of an event as code of this host. If a handler throws, the exception is logged, and the other handlers are
    /// still called. Use this for events that can occur outside a frame, such as those from the window or the network.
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

    /// <summary>Logs only the first error from each source. Code that runs in every frame would otherwise fill the log.</summary>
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
