using System.Runtime.InteropServices;

namespace Engine.Services;

/// <summary>Signal handling: lets a program exit properly when the system, Ctrl+C or a closed terminal asks it to.</summary>
public sealed class StopSignals : IDisposable
{
    private readonly ManualResetEventSlim _ended = new();
    private readonly PosixSignalRegistration[] _signals;

    /// <param name="stop">Called on any thread, outside all hosts.</param>
    /// <param name="detached">Whether the program keeps running if its terminal is closed. It then also ignores Ctrl+C.</param>
    public StopSignals(Action stop, bool detached = false) => _signals =
    [
        PosixSignalRegistration.Create(PosixSignal.SIGTERM, signal => Handle(signal, stop)),
        .. new[] { PosixSignal.SIGINT, PosixSignal.SIGHUP }
            .Select(kind => PosixSignalRegistration.Create(kind, signal => Handle(signal, detached ? null : stop))),
    ];

    /// <summary>Call this when everything has been saved. Windows may then terminate the program immediately.</summary>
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
        // Windows terminates the program as soon as this method returns, except after Ctrl+C.
        if (OperatingSystem.IsWindows() && signal.Signal != PosixSignal.SIGINT)
            _ended.Wait();
    }
}
