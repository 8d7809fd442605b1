using Qel.Modules.Device;

namespace Taloran.Backend;

/// <summary>A monotonic clock that starts at the computer's time. If players change that later, it does not affect their chests.</summary>
internal sealed class SteadyClock : TimeProvider
{
    private static readonly TimeSpan ResyncInterval = TimeSpan.FromSeconds(1);

    private readonly DateTimeOffset _start = DateTimeOffset.UtcNow;
    private readonly TimeSpan _startUptime = Uptime.Read(System);
    private Reading _last;

    public SteadyClock() => _last = new Reading(_start, System.GetTimestamp());

    public override DateTimeOffset GetUtcNow()
    {
        var last = _last;
        var passed = System.GetElapsedTime(last.Stamp);
        if (passed < ResyncInterval)
            return last.Time + passed;
        // Resynchronised after sleep: a server on a laptop sleeps with it, and chests continue to unlock. Only the system knows how
        // long the computer was asleep, and reading that costs more than a request.
        _last = last = new Reading(_start + Uptime.Read(System) - _startUptime, System.GetTimestamp());
        return last.Time;
    }

    private sealed record Reading(DateTimeOffset Time, long Stamp);
}
