using System.Runtime.InteropServices;
using Engine.Services;

namespace Engine.Tests;

public sealed class StopSignalTests
{
    private const int HangUp = 1, Terminate = 15;

    [Theory]
    [InlineData(HangUp, false, true)]
    [InlineData(HangUp, true, false)]
    [InlineData(Terminate, true, true)]
    public void Closed_terminal_stops_a_program_unless_it_is_detached(int signal, bool detached, bool ends)
    {
        if (OperatingSystem.IsWindows())
            return;
        RestoreDefaultHandler(signal);
        // This handler is called last and keeps the test process alive whatever the other handlers do.
        var (arrived, ended) = (false, false);
        using var lastHandler = PosixSignalRegistration.Create(
            signal == HangUp ? PosixSignal.SIGHUP : PosixSignal.SIGTERM, context => context.Cancel = arrived = true);
        using var signals = new StopSignals(() => ended = true, detached);

        _ = SendSignal(Environment.ProcessId, signal);
        Poll.Until(() => Volatile.Read(ref arrived));

        Assert.Equal(ends, ended);
    }

    /// <summary>
    /// Restores the default handler of a signal. If the tests were started with nohup, they ignore closed terminals, and .NET leaves
    /// it that way.
    /// </summary>
    private static void RestoreDefaultHandler(int signal)
    {
        const string ignored = "SigIgn:";
        if (OperatingSystem.IsLinux()
            && File.ReadLines("/proc/self/status").First(static line => line.StartsWith(ignored, StringComparison.Ordinal)) is var mask
            && (Convert.ToUInt64(mask[ignored.Length..].Trim(), 16) & 1ul << (signal - 1)) != 0)
            _ = SetHandler(signal, 0);
    }

    [DllImport("libc", EntryPoint = "signal")]
    private static extern nint SetHandler(int signal, nint handler);

    [DllImport("libc", EntryPoint = "kill")]
    private static extern int SendSignal(int process, int signal);
}
