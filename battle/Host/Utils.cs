using Engine;

namespace Taloran.Shared.Util;

/// <summary>Finds what a host's scenes hold.</summary>
public static class Utils
{
    /// <summary>A component on the current host's first object with a tag, or null.</summary>
    public static T? FindByTag<T>(string tag) where T : class => EngineHost.Current?.FindByTag(tag)?.Get<T>();
}
