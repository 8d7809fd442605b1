using Engine;

namespace Taloran.Shared.Util;

/// <summary>Finds what a host's scenes hold; distances and places of the battlefield are in <c>Taloran.Shared.Game.Util.Utils</c>.</summary>
public static class Utils
{
    /// <summary>A component on the current host's first object with a tag, or null.</summary>
    public static T? FindByTag<T>(string tag) where T : class => EngineHost.Current?.FindByTag(tag)?.Get<T>();
}
