using System.Globalization;
using System.Runtime.InteropServices;

namespace Qel.Modules.Device;

/// <summary>Tells how long the machine has been running, its sleep included.</summary>
public static class Uptime
{
    private const string LinuxFile = "/proc/uptime";

    // CLOCK_MONOTONIC_RAW of a Mac.
    private const int ContinuousClock = 4;

    private static readonly bool HasFile = File.Exists(LinuxFile);

    public static TimeSpan Read(TimeProvider clock)
    {
        // On Linux and on a Mac the usual timestamps stand still while a laptop sleeps.
        if (clock == TimeProvider.System && HasFile)
            return TimeSpan.FromSeconds(double.Parse(File.ReadAllText(LinuxFile).Split(' ')[0], CultureInfo.InvariantCulture));
        if (clock == TimeProvider.System && OperatingSystem.IsMacOS())
            return TimeSpan.FromTicks((long)(ReadClock(ContinuousClock) / TimeSpan.NanosecondsPerTick));
        return clock.GetElapsedTime(0, clock.GetTimestamp());
    }

    public static DateTimeOffset BootTime(TimeProvider clock) => clock.GetUtcNow() - Read(clock);

    /// <summary>The nanoseconds that a clock has counted.</summary>
    [DllImport("libSystem.dylib", EntryPoint = "clock_gettime_nsec_np")]
    private static extern ulong ReadClock(int clock);
}
