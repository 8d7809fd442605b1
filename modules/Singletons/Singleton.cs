using Engine;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A component of which a host has one, found from anywhere by its type.</summary>
public abstract class Singleton<T> : Component where T : Component
{
    /// <summary>The registered instance, or else the first active one in the host's scenes; null when there is none.</summary>
    public static T? Instance
    {
        get
        {
            if (Own is not { } own)
                return null;
            if (!own.Instance.Exists())
                own.Instance = EngineHost.Current!.Find<T>();
            return own.Instance;
        }
        protected set => Own?.Instance = value;
    }

    /// <summary>Whether a living instance is registered; this searches nowhere.</summary>
    public static bool IsValid => Own?.Instance.Exists() == true;

    private static Slot? Own => EngineHost.Current?.Service<Slot>();

    /// <summary>Forgets the registered instance, which lives on.</summary>
    public static void Clear() => Own?.Instance = null;

    /// <summary>Destroys the registered instance with its object, if there is one.</summary>
    public static void Reset()
    {
        if (IsValid)
            Own!.Instance!.Object.DestroyNow();
    }

    /// <summary>Refuses to be a second one, and keeps its object when scenes go.</summary>
    private protected void StayAlone()
    {
        if (IsValid && Instance != this)
        {
            Enabled = false;
            throw new InvalidOperationException("Duplicated manager");
        }
        if (Object.Parent == null)
            Object.MoveTo(Host.MainScene);
    }

    private sealed class Slot
    {
        public T? Instance { get; set; }
    }
}
