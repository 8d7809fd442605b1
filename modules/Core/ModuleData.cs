using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>Authored settings of a module, in a resource of its own.</summary>
public static class ModuleData
{
    /// <param name="name">The resource's name, which is that of the type unless given.</param>
    public static T? Load<T>(string? name = null) where T : class => TolerantReader.Read<T>(EngineHost.Current!.Resources.ReadText(name ?? typeof(T).Name) ?? "");
}
