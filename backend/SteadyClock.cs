using Qel.Modules.Device;

namespace Taloran.Backend;

/// <summary>Goes on evenly from the machine's time at its start. Players who move the machine's clock later move no chest with it.</summary>
internal sealed class SteadyClock : TimeProvider
{
    private readonly DateTimeOffset _start = DateTimeOffset.UtcNow;
    private readonly TimeSpan _startUptime = Uptime.Read(System);

    // A server on a laptop sleeps with it, and chests open meanwhile.
    public override DateTimeOffset GetUtcNow() => _start + Uptime.Read(System) - _startUptime;
}
