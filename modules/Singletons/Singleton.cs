using Engine;
using Engine.Scenes;
using Engine.Services;

namespace Qel.Modules;

/// <summary>A singleton for each host, which is available everywhere through its type.</summary>
public abstract class Singleton<T> : Component where T : Component
{
    /// <summary>The registered instance, or otherwise the first active one in the host's scenes. Null if there is none.</summary>
    public static T? Instance
    {
        get
        {
            if (HostSlot is not { } slot)
                return null;
            if (!slot.Value.Exists())
                slot.Value = EngineHost.Current!.Find<T>();
            return slot.Value;
        }
        protected set => HostSlot?.Value = value;
    }

    /// <summary>Whether a living instance is registered. Does not search the scenes.</summary>
    public static bool IsValid => HostSlot?.Value.Exists() == true;

    private static Slot<T>? HostSlot => EngineHost.Current?.Service<Slot<T>>();

    /// <summary>Unregisters the instance without destroying it.</summary>
    public static void Clear() => HostSlot?.Value = null;

    /// <summary>Destroys the registered instance and its object, if there is one.</summary>
    public static void Reset()
    {
        if (IsValid)
            HostSlot!.Value!.Object.DestroyNow();
    }

    /// <summary>Throws if another instance is registered. Otherwise, makes the object survive scene changes if it has no parent.</summary>
    private protected void EnforceSingleInstance()
    {
        if (IsValid && Instance != this)
        {
            Enabled = false;
            throw new InvalidOperationException("Duplicated manager");
        }
        if (Object.Parent == null)
            Object.MoveTo(Host.MainScene);
    }
}
