using Engine;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A singleton for each host that is created when it is first asked for.</summary>
public abstract class AutoCreateSingleton<T> : Singleton<T> where T : Component, new()
{
    /// <summary>The host's only one; null when there is no host, or when its program is ending and there was none.</summary>
    public static new T? Instance
    {
        get
        {
            if (!IsValid)
                Create();
            return Singleton<T>.Instance;
        }
    }

    public static void Create()
    {
        if (EngineHost.Current is not { } host || host.Service<ExitState>().IsExiting || Singleton<T>.Instance != null)
            return;
        Singleton<T>.Instance = host.Create(typeof(T).FullName!).Add<T>();
    }
}

/// <summary>A single component that lives as long as its host, wherever it was created.</summary>
public abstract class AutoCreateManager<T> : AutoCreateSingleton<T> where T : Component, new()
{
    protected override void OnCreated() => EnforceSingleInstance();
}

/// <summary>Remembers that a host's program is ending.</summary>
internal sealed class ExitState
{
    public ExitState() => EngineHost.Current!.Application.Quitting += () => IsExiting = true;

    public bool IsExiting { get; private set; }
}
