using System.Diagnostics;

namespace Taloran.Benchmarks;

/// <summary>Starts this program once more for another part of a measurement, whichever way it was started itself.</summary>
internal static class OwnProgram
{
    public static ProcessStartInfo Describe(params string[] arguments) => Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet"
        ? new ProcessStartInfo(Environment.ProcessPath!, [typeof(OwnProgram).Assembly.Location, .. arguments])
        : new ProcessStartInfo(Environment.ProcessPath!, arguments);
}
