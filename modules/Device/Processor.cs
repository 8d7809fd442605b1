using System.Globalization;
using System.Runtime.InteropServices;

namespace Qel.Modules.Device;

/// <summary>Information from the operating system about the computer's processor.</summary>
public static class Processor
{
    private const string LinuxFile = "/proc/cpuinfo";

    /// <summary>The name of the processor, or at least its architecture.</summary>
    public static string Name =>
        ReadLine("model name")
        ?? Environment.GetEnvironmentVariable("PROCESSOR_IDENTIFIER")
        ?? RuntimeInformation.ProcessArchitecture.ToString();

    /// <summary>The frequency in megahertz, or 0 if it is unknown.</summary>
    public static int Frequency => double.TryParse(ReadLine("cpu MHz"), CultureInfo.InvariantCulture, out var megahertz) ? (int)megahertz : 0;

    private static string? ReadLine(string name) => !File.Exists(LinuxFile)
        ? null
        : File.ReadLines(LinuxFile).FirstOrDefault(line => line.StartsWith(name, StringComparison.Ordinal))?.Split(':', 2)[^1].Trim();
}
