using Engine.Scenes;

namespace Engine.Loop;

/// <summary>Game loop: starts the components of a host, then calls their repeated hooks while they are running.</summary>
internal sealed class ComponentLoop(EngineHost host)
{
    private readonly HookList<FixedStepCall>[] _steps = [new(), new(), new(), new()];
    private readonly HookList<FrameCall> _frames = new();
    private readonly HookList<AnimateCall> _animations = new();
    private readonly HookList<LateFrameCall> _lateFrames = new();
    private readonly List<Component> _waiting = [];
    private readonly List<Component> _starting = [];

    public void Join(Component component)
    {
        if (component.Started)
        {
            AddToLists(component);
            return;
        }
        if (component.IsAwaitingStart || !component.HookSet.Has(LifecycleHook.Started | Hooks.Repeated))
            return;
        component.IsAwaitingStart = true;
        _waiting.Add(component);
    }

    public void Leave(Component component)
    {
        if (!component.Started)
        {
            if (component.IsAwaitingStart)
                _waiting.Remove(component);
            component.IsAwaitingStart = false;
            return;
        }
        var hooks = component.HookSet;
        if (hooks.Has(LifecycleHook.FixedStep))
            _steps[(int)hooks.Phase].Remove(component);
        if (hooks.Has(LifecycleHook.Frame))
            _frames.Remove(component);
        if (hooks.Has(LifecycleHook.Animate))
            _animations.Remove(component);
        if (hooks.Has(LifecycleHook.LateFrame))
            _lateFrames.Remove(component);
    }

    /// <summary>
    /// Calls <see cref="Component.OnStarted"/> on the waiting components, except those that <see cref="Scene.DefersStarts"/> keeps
    /// waiting.
    /// </summary>
    /// <param name="released">If given, starts all waiting components of this scene and no others.</param>
    public void StartWaiting(Scene? released = null)
    {
        // OnStarted can create more objects, whose components must be started as well.
        while (_waiting.Count > 0)
        {
            _starting.Clear();
            var kept = 0;
            for (var i = 0; i < _waiting.Count; i++)
            {
                var component = _waiting[i];
                // Clocks are not deferred, because the other components of the scene wait for them to tick.
                var isDeferred = component.Scene.DefersStarts && component.HookSet.Phase != StepPhase.Clock;
                if (released == null ? isDeferred : component.Scene != released)
                {
                    _waiting[kept++] = component;
                    continue;
                }
                component.IsAwaitingStart = false;
                _starting.Add(component);
            }
            _waiting.RemoveRange(kept, _waiting.Count - kept);
            if (_starting.Count == 0)
                return;
            // A hook can disable a component that is later in the list. That component starts when it is enabled again.
            for (var i = 0; i < _starting.Count; i++)
            {
                var component = _starting[i];
                if (!component.Running || component.Started)
                    continue;
                component.Start();
                if (component.Running)
                    AddToLists(component);
            }
        }
    }

    public void Step(SceneSet scenes)
    {
        _steps[(int)StepPhase.Clock].CallAll(host);
        // Uses an index because a hook can add another scene.
        for (var i = 0; i < scenes.Count; i++)
        {
            if (scenes[i].TickLength > 0)
                StartWaiting(scenes[i]);
        }
        for (var phase = StepPhase.Before; phase <= StepPhase.After; phase++)
            _steps[(int)phase].CallAll(host);
    }

    public void Frame() => _frames.CallAll(host);

    /// <summary>
    /// Calls <see cref="Component.OnFrame"/> on components that were added during this frame, before the frame is drawn. Otherwise, a
    /// new page would show the values from its template for a moment.
    /// </summary>
    public void RunFirstFrames()
    {
        // Limits the repetitions because hooks can keep adding components, which must not freeze the game.
        const int MaxRounds = 4;
        for (var i = 0; i < MaxRounds; i++)
        {
            StartWaiting();
            if (!_frames.CallAdded(host))
                return;
        }
    }

    public void Animate() => _animations.CallAll(host);

    public void LateFrame() => _lateFrames.CallAll(host);

    private void AddToLists(Component component)
    {
        var hooks = component.HookSet;
        if (hooks.Has(LifecycleHook.FixedStep) && component.Slots[FixedStepCall.Slot] < 0)
            _steps[(int)hooks.Phase].Add(component);
        if (hooks.Has(LifecycleHook.Frame) && component.Slots[FrameCall.Slot] < 0)
            _frames.Add(component);
        if (hooks.Has(LifecycleHook.Animate) && component.Slots[AnimateCall.Slot] < 0)
            _animations.Add(component);
        if (hooks.Has(LifecycleHook.LateFrame) && component.Slots[LateFrameCall.Slot] < 0)
            _lateFrames.Add(component);
    }
}
