using System.Diagnostics;

namespace Taloran.Benchmarks;

/// <summary>Starts this program once more for another part of a measurement, whichever way it was started itself.</summary>
internal static class ChildProcess
{
    public static ProcessStartInfo CreateStartInfo(params string[] arguments) => Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet"
        ? new ProcessStartInfo(Environment.ProcessPath!, [typeof(ChildProcess).Assembly.Location, .. arguments])
        : new ProcessStartInfo(Environment.ProcessPath!, arguments);
}
