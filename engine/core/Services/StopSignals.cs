using System.Runtime.InteropServices;

namespace Engine.Services;

/// <summary>Signal handling: tells a program that its system, Ctrl+C or a terminal that was closed wants it to end, so that it ends properly.</summary>
public sealed class StopSignals : IDisposable
{
    private readonly ManualResetEventSlim _ended = new();
    private readonly PosixSignalRegistration[] _signals;

    /// <param name="stop">Called on any thread, and without a host.</param>
    /// <param name="detached">Whether the program outlives the terminal that it was started from.</param>
    public StopSignals(Action stop, bool detached = false) => _signals =
    [
        PosixSignalRegistration.Create(PosixSignal.SIGTERM, signal => Handle(signal, stop)),
        .. new[] { PosixSignal.SIGINT, PosixSignal.SIGHUP }.Select(kind => PosixSignalRegistration.Create(kind, signal => Handle(signal, detached ? null : stop))),
    ];

    /// <summary>Call it when everything is saved.</summary>
    public void Dispose()
    {
        _ended.Set();
        foreach (var signal in _signals)
            signal.Dispose();
    }

    private void Handle(PosixSignalContext signal, Action? stop)
    {
        signal.Cancel = true;
        if (stop == null)
            return;
        stop();
        // Windows ends a program as soon as this returns, unless somebody has only pressed Ctrl+C.
        if (OperatingSystem.IsWindows() && signal.Signal != PosixSignal.SIGINT)
            _ended.Wait();
    }
}
