using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Engine.Loop;

namespace Engine.Scenes;

/// <summary>A piece of behaviour on a scene object; override the hooks it needs, the others cost nothing.</summary>
public abstract class Component
{
    private readonly Hooks _hooks;
    private bool _enabled = true;
    private bool _wasEnabled;

    internal readonly int[] Slots;

    protected Component()
    {
        _hooks = Hooks.Of(GetType());
        Slots = _hooks.CreateSlots();
    }

    /// <summary>The scene object that carries this component.</summary>
    public SceneObject Object { get; private set; } = null!;

    public Scene Scene => Object.Scene;

    public EngineHost Host => Object.Host;

    /// <summary>Whether the component was destroyed; use <see cref="Life.Exists"/> to test a reference that may be null.</summary>
    public bool Destroyed { get; private set; }

    /// <summary>Whether the component gets calls while its object is active.</summary>
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value)
                return;
            _enabled = value;
            RefreshActivity();
        }
    }

    /// <summary>Enabled, on an object that is active in the hierarchy, and not destroyed.</summary>
    public bool Running => _enabled && !Destroyed && Object.Active;

    internal bool Created { get; private set; }

    internal bool Started { get; private set; }

    /// <summary>Whether the loop has the component listed for its first-frame hook.</summary>
    internal bool IsAwaitingStart { get; set; }

    /// <summary>How often the component has ceased to get calls.</summary>
    internal int DisableCount { get; private set; }

    internal Hooks HookSet => _hooks;

    /// <summary>Another component or capability of the same object, or null.</summary>
    public T? Get<T>() where T : class => Object.Get<T>();

    /// <summary>Another component or capability of the same object, which its template must give it.</summary>
    public T Require<T>() where T : class => Object.Get<T>()
        ?? throw new InvalidOperationException($"{GetType().Name} on '{Object.Name}' needs a {typeof(T).Name} beside it.");

    /// <summary>Starts a routine that ends with this component; its first part runs inside this call.</summary>
    public Routine StartRoutine(IEnumerator steps) => Host.Routines.Start(this, steps);

    /// <summary>Runs inside the call that creates the object, when all its components and children are there.</summary>
    protected internal virtual void OnCreated()
    {
    }

    /// <summary>Runs each time the component begins to get calls.</summary>
    protected internal virtual void OnEnabled()
    {
    }

    /// <summary>Runs once, before the component's first fixed step or frame.</summary>
    protected internal virtual void OnStarted()
    {
    }

    /// <summary>Runs on every fixed step.</summary>
    protected internal virtual void OnFixedStep()
    {
    }

    /// <summary>Runs on every frame.</summary>
    protected internal virtual void OnFrame()
    {
    }

    /// <summary>Runs on every frame after all frame hooks, awaited work, routines and tweens: change what is seen over time here.</summary>
    protected internal virtual void OnAnimate()
    {
    }

    /// <summary>Runs on every frame when all that moves by itself has moved.</summary>
    protected internal virtual void OnLateFrame()
    {
    }

    /// <summary>Runs each time the component ceases to get calls, also before its destruction.</summary>
    protected internal virtual void OnDisabled()
    {
    }

    /// <summary>Runs once when the object is destroyed: give back event subscriptions here.</summary>
    protected internal virtual void OnDestroyed()
    {
    }

    /// <summary>Runs with true when the program comes to rest (minimised or about to end), with false when it is back.</summary>
    protected internal virtual void OnPaused(bool paused)
    {
    }

    /// <summary>Runs when the window begins or ceases to take what is typed.</summary>
    protected internal virtual void OnFocusChanged(bool focused)
    {
    }

    /// <summary>Runs once before the program ends: the last moment for requests to other machines.</summary>
    protected internal virtual void OnQuitting()
    {
    }

    /// <summary>Runs when the object was moved into another scene.</summary>
    protected internal virtual void OnSceneChanged(Scene previous)
    {
    }

    public override string ToString() => $"{GetType().Name} of '{Object?.Name}'";

    internal virtual void Attach(SceneObject owner) => Object = owner;

    /// <summary>Undoes <see cref="Attach"/> when the component leaves an object that lives on.</summary>
    internal virtual void Detach()
    {
    }

    /// <param name="guarded">Whether an error is only logged, because the caller has others to create as well.</param>
    internal void Create(bool guarded = true)
    {
        if (Created || Destroyed)
            return;
        Created = true;
        if (!_hooks.Has(LifecycleHook.Created))
            return;
        if (guarded)
        {
            Host.CallSafely(this, static c => c.OnCreated());
            return;
        }
        using var _ = Host.Enter();
        OnCreated();
    }

    /// <summary>Brings the calls the component gets in line with whether it is running.</summary>
    internal void RefreshActivity()
    {
        var running = Created && Running;
        if (running == _wasEnabled)
            return;
        _wasEnabled = running;
        if (running)
        {
            if (_hooks.Has(LifecycleHook.Enabled))
                Host.CallSafely(this, static c => c.OnEnabled());
            // The hook may have switched the component off again.
            if (_wasEnabled)
                Host.Loop.Join(this);
        }
        else
        {
            DisableCount++;
            Host.Loop.Leave(this);
            if (_hooks.Has(LifecycleHook.Disabled))
                Host.CallSafely(this, static c => c.OnDisabled());
        }
    }

    internal void Start()
    {
        Started = true;
        if (_hooks.Has(LifecycleHook.Started))
            Host.CallSafely(this, static c => c.OnStarted());
    }

    internal void Destroy()
    {
        if (Destroyed)
            return;
        if (_wasEnabled)
        {
            _enabled = false;
            RefreshActivity();
        }
        Destroyed = true;
        if (Created && _hooks.Has(LifecycleHook.Destroyed))
            Host.CallSafely(this, static c => c.OnDestroyed());
    }
}

/// <summary>Tells living references from destroyed ones.</summary>
public static class Life
{
    /// <summary>Whether a reference is set and what it refers to has not been destroyed.</summary>
    public static bool Exists([NotNullWhen(true)] this object? thing) => thing switch
    {
        null => false,
        Component component => !component.Destroyed,
        SceneObject target => !target.Destroyed,
        _ => true,
    };
}
