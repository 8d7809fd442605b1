using System.Globalization;
using System.Runtime.InteropServices;

namespace Qel.Modules.Device;

/// <summary>Determines how long the computer has been running, including the time when it was asleep.</summary>
public static class Uptime
{
    private const string LinuxFile = "/proc/uptime";

    // CLOCK_MONOTONIC_RAW on macOS.
    private const int ContinuousClock = 4;

    private static readonly bool HasFile = File.Exists(LinuxFile);

    public static TimeSpan Read(TimeProvider clock)
    {
        // On Linux and macOS, the system's TimeProvider returns timestamps that do not advance while the computer sleeps.
        if (clock == TimeProvider.System && HasFile)
            return TimeSpan.FromSeconds(double.Parse(File.ReadAllText(LinuxFile).Split(' ')[0], CultureInfo.InvariantCulture));
        if (clock == TimeProvider.System && OperatingSystem.IsMacOS())
            return TimeSpan.FromTicks((long)(ReadClock(ContinuousClock) / TimeSpan.NanosecondsPerTick));
        return clock.GetElapsedTime(0, clock.GetTimestamp());
    }

    public static DateTimeOffset BootTime(TimeProvider clock) => clock.GetUtcNow() - Read(clock);

    /// <summary>Returns the value of a clock in nanoseconds.</summary>
    [DllImport("libSystem.dylib", EntryPoint = "clock_gettime_nsec_np")]
    private static extern ulong ReadClock(int clock);
}
