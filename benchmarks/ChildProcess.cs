using System.Diagnostics;

namespace Taloran.Benchmarks;

/// <summary>
/// Describes how to run a command of this program in a child process. Works whether or not the "dotnet" command started the
/// program.
/// </summary>
internal static class ChildProcess
{
    public static ProcessStartInfo CreateStartInfo(params string[] arguments) => Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet"
        ? new ProcessStartInfo(Environment.ProcessPath!, [typeof(ChildProcess).Assembly.Location, .. arguments])
        : new ProcessStartInfo(Environment.ProcessPath!, arguments);
}
