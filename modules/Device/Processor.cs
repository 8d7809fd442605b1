using System.Globalization;
using System.Runtime.InteropServices;

namespace Qel.Modules.Device;

/// <summary>What the operating system tells about the machine's processor.</summary>
public static class Processor
{
    private const string LinuxFile = "/proc/cpuinfo";

    /// <summary>Its name, or at least its kind.</summary>
    public static string Name => ReadLine("model name") ?? Environment.GetEnvironmentVariable("PROCESSOR_IDENTIFIER") ?? RuntimeInformation.ProcessArchitecture.ToString();

    /// <summary>In megahertz; 0 where it is unknown.</summary>
    public static int Frequency => double.TryParse(ReadLine("cpu MHz"), CultureInfo.InvariantCulture, out var megahertz) ? (int)megahertz : 0;

    private static string? ReadLine(string name) => !File.Exists(LinuxFile)
        ? null
        : File.ReadLines(LinuxFile).FirstOrDefault(line => line.StartsWith(name, StringComparison.Ordinal))?.Split(':', 2)[^1].Trim();
}
