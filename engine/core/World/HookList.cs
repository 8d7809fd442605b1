using Engine.Scenes;

namespace Engine.Loop;

internal interface IHookCall
{
    static abstract int Slot { get; }

    static abstract void Call(Component component);
}

internal readonly struct FixedStepCall : IHookCall
{
    public static int Slot => 0;

    public static void Call(Component component) => component.OnFixedStep();
}

internal readonly struct FrameCall : IHookCall
{
    public static int Slot => 1;

    public static void Call(Component component) => component.OnFrame();
}

internal readonly struct AnimateCall : IHookCall
{
    public static int Slot => 2;

    public static void Call(Component component) => component.OnAnimate();
}

internal readonly struct LateFrameCall : IHookCall
{
    public static int Slot => 3;

    public static void Call(Component component) => component.OnLateFrame();
}

/// <summary>The running components that override a certain repeated hook, in the order in which they were added.</summary>
internal sealed class HookList<TCall> where TCall : IHookCall
{
    private readonly List<Component?> _members = [];
    private int _holes;
    private int _calledCount;
    private bool _isCalling;

    public void Add(Component component)
    {
        component.Slots[TCall.Slot] = _members.Count;
        _members.Add(component);
    }

    public void Remove(Component component)
    {
        ref var slot = ref component.Slots[TCall.Slot];
        if (slot < 0)
            return;
        _members[slot] = null;
        slot = -1;
        _holes++;
    }

    /// <summary>
    /// Calls the hook on each component. Components that are added during this call have to wait for <see cref="CallAdded"/> or the
    /// next call. Components that are removed during it are skipped.
    /// </summary>
    public void CallAll(EngineHost host)
    {
        if (_holes > 8 && _holes > _members.Count / 4)
            RemoveHoles();
        _calledCount = 0;
        CallAdded(host);
    }

    /// <summary>Calls the hook on components that were added since the last call. Returns whether there were any.</summary>
    public bool CallAdded(EngineHost host)
    {
        if (_isCalling)
            throw new InvalidOperationException("A hook must not advance its own host.");
        _isCalling = true;
        var (first, end) = (_calledCount, _members.Count);
        _calledCount = end;
        for (var i = first; i < end; i++)
        {
            var member = _members[i];
            if (member == null)
                continue;
            try
            {
                TCall.Call(member);
            }
            catch (Exception error)
            {
                host.Report(error, member);
            }
        }
        _isCalling = false;
        return end > first;
    }

    private void RemoveHoles()
    {
        var kept = 0;
        for (var i = 0; i < _members.Count; i++)
        {
            if (_members[i] is not { } member)
                continue;
            member.Slots[TCall.Slot] = kept;
            _members[kept++] = member;
        }
        _members.RemoveRange(kept, _members.Count - kept);
        _holes = 0;
    }
}
