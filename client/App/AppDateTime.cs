using Engine;

namespace Qel;

/// <summary>The time of day by which timers and offers run.</summary>
public static class AppDateTime
{
    public static DateTime UtcNow => EngineHost.Current!.Settings.Clock.GetUtcNow().UtcDateTime;
}
