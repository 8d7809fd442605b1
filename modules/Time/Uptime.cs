using System.Globalization;

namespace Qel.Modules.Device;

/// <summary>Tells how long the machine has been running, its sleep included.</summary>
public static class Uptime
{
    private const string LinuxFile = "/proc/uptime";

    private static readonly bool HasFile = File.Exists(LinuxFile);

    public static TimeSpan Read(TimeProvider clock)
    {
        // On Linux the usual timestamps stand still while a laptop sleeps.
        if (clock == TimeProvider.System && HasFile)
            return TimeSpan.FromSeconds(double.Parse(File.ReadAllText(LinuxFile).Split(' ')[0], CultureInfo.InvariantCulture));
        return clock.GetElapsedTime(0, clock.GetTimestamp());
    }

    public static DateTimeOffset BootTime(TimeProvider clock) => clock.GetUtcNow() - Read(clock);
}
