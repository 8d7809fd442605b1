using System.Collections;
using Engine;
using Engine.Scenes;

namespace Qel.Modules;

/// <summary>A singleton for each host that is made from a template, the one of its full name.</summary>
public abstract class AutoLoadSingleton<T> : Singleton<T> where T : Component
{
    /// <summary>The host's only one; null when there is no template with it, or when the program is ending and there was none.</summary>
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

    /// <summary>Steps of a routine that creates it in the next frame, whether there is one already or not.</summary>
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

/// <summary>One that lives as long as its host, wherever it was created.</summary>
public abstract class AutoLoadManager<T> : AutoLoadSingleton<T> where T : Component
{
    protected override void OnCreated() => EnforceSingleInstance();
}
