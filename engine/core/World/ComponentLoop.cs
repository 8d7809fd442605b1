using Engine.Scenes;

namespace Engine.Loop;

/// <summary>Game loop: calls the repeated hooks of all running components of a host, and their first-frame hook before them.</summary>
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

    /// <summary>Runs the first-frame hooks that are due; a scene that holds them back releases its own.</summary>
    public void StartWaiting(Scene? released = null)
    {
        // Hooks may create further objects, whose hooks are due as well.
        while (_waiting.Count > 0)
        {
            _starting.Clear();
            var kept = 0;
            for (var i = 0; i < _waiting.Count; i++)
            {
                var component = _waiting[i];
                // A clock releases the others of its scene, so it cannot wait for itself.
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
            // A hook may switch off a component that is still to come; it then waits for its next activation.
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
        // By index, since a hook may open a further scene.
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
    /// Gives their first frame to those who came to life in this one, since the picture will show them: else a page would
    /// flash up with what its template says, before its own code has filled it.
    /// </summary>
    public void RunFirstFrames()
    {
        // What comes to life in answer to that, again and again, is not worth a standstill.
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
