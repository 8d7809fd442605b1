using Engine;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A singleton for each host. It is created on first use.</summary>
public abstract class AutoCreateSingleton<T> : Singleton<T> where T : Component, new()
{
    /// <summary>The only instance in the host, or null without a host. While the program exits, no new instance is created.</summary>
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

/// <summary>A singleton that exists as long as its host, whatever scene it was created in.</summary>
public abstract class AutoCreateManager<T> : AutoCreateSingleton<T> where T : Component, new()
{
    protected override void OnCreated() => EnforceSingleInstance();
}

/// <summary>Tells singletons that the program is exiting so that none is created again.</summary>
internal sealed class ExitState
{
    public ExitState() => EngineHost.Current!.Application.Quitting += () => IsExiting = true;

    public bool IsExiting { get; private set; }
}
