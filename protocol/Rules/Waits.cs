namespace Taloran.Shared.Rules;

/// <summary>Clock sanity: keeps everything that players wait for within its normal time, whatever a clock said when the wait began.</summary>
public static class Waits
{
    /// <summary>The end of a wait, in seconds since 1970. If it lies further away than such a wait ever lasts, a wrong clock has set it, and the wait begins now.</summary>
    public static long Limit(long end, long now, long maxDuration) => Math.Min(end, now + maxDuration);
}
