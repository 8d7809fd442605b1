namespace Taloran.Shared.Rules;

/// <summary>Limits waiting times to their normal length, in case a clock was wrong when they started.</summary>
public static class Waits
{
    /// <summary>
    /// Returns the corrected end of a wait (Unix time). If the end is further away than the wait can last, a clock was wrong, and
    /// the wait starts again now.
    /// </summary>
    public static long Limit(long end, long now, long maxDuration) => Math.Min(end, now + maxDuration);
}
