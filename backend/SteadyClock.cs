using Qel.Modules.Device;

namespace Taloran.Backend;

/// <summary>A monotonic clock that starts at the computer's time. Changing the computer's clock later has no effect on it.</summary>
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
        // Timestamps can stand still while a laptop sleeps, but the uptime does not. It is only read once a second because that is slow.
        _last = last = new Reading(_start + Uptime.Read(System) - _startUptime, System.GetTimestamp());
        return last.Time;
    }

    private sealed record Reading(DateTimeOffset Time, long Stamp);
}
