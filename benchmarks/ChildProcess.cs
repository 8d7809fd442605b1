using System.Diagnostics;

namespace Taloran.Benchmarks;

/// <summary>
/// Describes how to start this program again for another part of a measurement. Works with and without the "dotnet" command.
/// </summary>
internal static class ChildProcess
{
    public static ProcessStartInfo CreateStartInfo(params string[] arguments) => Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet"
        ? new ProcessStartInfo(Environment.ProcessPath!, [typeof(ChildProcess).Assembly.Location, .. arguments])
        : new ProcessStartInfo(Environment.ProcessPath!, arguments);
}
