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

    private sealed class Slot
    {
        public T? Instance { get; set; }
    }
}
