using System.Collections;
using Engine;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A singleton for each host. It is created from the template that has the full name of its type.</summary>
public abstract class AutoLoadSingleton<T> : Singleton<T> where T : Component
{
    /// <summary>
    /// The only instance in the host, or null if there is no host or the type has no template. While the program exits, no new instance is
    /// created.
    /// </summary>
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
        if (EngineHost.Current is { } host && !host.Service<ExitState>().IsExiting && Singleton<T>.Instance == null)
            Load(host);
    }

    /// <summary>A routine that creates an instance in the next frame. Does not check whether there already is one.</summary>
    public static IEnumerator CreateAsync()
    {
        yield return null;
        Load(EngineHost.Current!);
    }

    private static void Load(EngineHost host)
    {
        var name = typeof(T).FullName!;
        if (host.Service<ModuleSettings>().Templates?.Templates.GetValueOrDefault(name) is not { } template || !template.Has<T>())
            return;
        var created = EngineObjectManager.Default.Instantiate(template);
        created.Name = name;
        Singleton<T>.Instance = created.Get<T>();
    }
}

/// <summary>A singleton that is created from a template. It exists as long as its host, whatever scene it was created in.</summary>
public abstract class AutoLoadManager<T> : AutoLoadSingleton<T> where T : Component
{
    protected override void OnCreated() => EnforceSingleInstance();
}
