using Engine;
using Engine.Services;

namespace Qel.Modules;

/// <summary>Loads the authored settings of a module from a separate resource.</summary>
public static class ModuleData
{
    /// <param name="name">The name of the resource. By default, the name of the type.</param>
    public static T? Load<T>(string? name = null) where T : class =>
        TolerantReader.Read<T>(EngineHost.Current!.Resources.ReadText(name ?? typeof(T).Name) ?? "");
}
