using Engine;

namespace Taloran.Shared.Util;

/// <summary>Finds components in the scenes of the current host.</summary>
public static class Utils
{
    /// <summary>Returns a component on the current host's first object with the given tag, or null.</summary>
    public static T? FindByTag<T>(string tag) where T : class => EngineHost.Current?.FindByTag(tag)?.Get<T>();
}
