using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Engine.Loop;

namespace Engine.Scenes;

/// <summary>A part of an object's behaviour. Override only the hooks that you need; the others cost nothing.</summary>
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

    /// <summary>The object that has this component.</summary>
    public SceneObject Object { get; private set; } = null!;

    public Scene Scene => Object.Scene;

    public EngineHost Host => Object.Host;

    /// <summary>Whether the component was destroyed. If a reference may be null, use <see cref="Life.Exists"/> instead.</summary>
    public bool Destroyed { get; private set; }

    /// <summary>Whether the component runs while its object is active.</summary>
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

    /// <summary>Whether the component is enabled and not destroyed, and its object and all ancestors are active.</summary>
    public bool Running => _enabled && !Destroyed && Object.Active;

    internal bool Created { get; private set; }

    internal bool Started { get; private set; }

    /// <summary>Whether the component is in the loop's list for <see cref="OnStarted"/>.</summary>
    internal bool IsAwaitingStart { get; set; }

    /// <summary>How many times the component has stopped running.</summary>
    internal int DisableCount { get; private set; }

    internal Hooks HookSet => _hooks;

    /// <summary>Returns the first component of the given class or interface on the same object, or null.</summary>
    public T? Get<T>() where T : class => Object.Get<T>();

    /// <summary>
    /// Returns the first component of the given class or interface on the same object. Throws if there is none, so use it for
    /// components that the template must contain.
    /// </summary>
    public T Require<T>() where T : class => Object.Get<T>()
        ?? throw new InvalidOperationException($"{GetType().Name} on '{Object.Name}' needs a {typeof(T).Name} on the same object.");

    /// <summary>Starts a routine, which is stopped if this component stops running. The first part of the routine runs before this method returns.</summary>
    public Routine StartRoutine(IEnumerator steps) => Host.Routines.Start(this, steps);

    /// <summary>Called once, as soon as the object is active and all components and children that are created with it exist.</summary>
    protected internal virtual void OnCreated()
    {
    }

    /// <summary>Called whenever the component starts running.</summary>
    protected internal virtual void OnEnabled()
    {
    }

    /// <summary>Called once, before the component's first fixed step or frame.</summary>
    protected internal virtual void OnStarted()
    {
    }

    /// <summary>Called in every fixed step.</summary>
    protected internal virtual void OnFixedStep()
    {
    }

    /// <summary>Called in every frame.</summary>
    protected internal virtual void OnFrame()
    {
    }

    /// <summary>Called in every frame, after <see cref="OnFrame"/>, async code, routines and tweens. Use it for animations.</summary>
    protected internal virtual void OnAnimate()
    {
    }

    /// <summary>Called in every frame, after <see cref="OnAnimate"/>, when everything else has moved.</summary>
    protected internal virtual void OnLateFrame()
    {
    }

    /// <summary>Called whenever the component stops running, for example before it is destroyed.</summary>
    protected internal virtual void OnDisabled()
    {
    }

    /// <summary>Called once when the component is destroyed, if <see cref="OnCreated"/> was called. Unsubscribe from events here.</summary>
    protected internal virtual void OnDestroyed()
    {
    }

    /// <summary>Called with true when the window is minimised or the program is about to exit, and with false when the window is restored.</summary>
    protected internal virtual void OnPaused(bool paused)
    {
    }

    /// <summary>Called when the window gains or loses the keyboard focus.</summary>
    protected internal virtual void OnFocusChanged(bool focused)
    {
    }

    /// <summary>Called once, before the program exits. Send any last requests here.</summary>
    protected internal virtual void OnQuitting()
    {
    }

    /// <summary>Called after the object has moved to another scene.</summary>
    protected internal virtual void OnSceneChanged(Scene previous)
    {
    }

    public override string ToString() => $"{GetType().Name} of '{Object?.Name}'";

    internal virtual void Attach(SceneObject owner) => Object = owner;

    /// <summary>Reverses <see cref="Attach"/> when the component is removed from an object that still exists.</summary>
    internal virtual void Detach()
    {
    }

    /// <param name="guarded">Whether exceptions are logged instead of thrown, so that the caller can continue with other components.</param>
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

    /// <summary>Starts or stops calling the component's hooks if <see cref="Running"/> has changed.</summary>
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
            // The hook may have disabled the component again.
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

/// <summary>Distinguishes existing objects from destroyed ones.</summary>
public static class Life
{
    /// <summary>Whether the given object is not null and has not been destroyed.</summary>
    public static bool Exists([NotNullWhen(true)] this object? thing) => thing switch
    {
        null => false,
        Component component => !component.Destroyed,
        SceneObject target => !target.Destroyed,
        _ => true,
    };
}
