using Engine;

namespace Qel.Modules.Device;

/// <summary>Stands in for the crash-reporting SDK: writes what it is told into a file beside the player's preferences.</summary>
public sealed class FirebaseSdk : IDisposable
{
    private const int MaxFileSize = 1024 * 1024;

    private readonly string _file = Path.Combine(EngineHost.Current!.DataFolder, "crash-reports.log");
    private readonly TimeProvider _clock = EngineHost.Current!.Settings.Clock;
    private StreamWriter? _writer;

    /// <summary>Whether the SDK can work on this device.</summary>
    public Task<bool> CheckDependencies() => Task.Run(() =>
    {
        // Log rotation: a file that has grown long begins anew; what matters is how the latest session ended.
        var append = new FileInfo(_file) is not { Exists: true, Length: > MaxFileSize };
        _writer = new StreamWriter(_file, append) { AutoFlush = true };
        return true;
    });

    public void SetUserId(string userId) => Log($"User: {userId}");

    public void SetCustomKey(string key, string value) => Log($"{key} = {value}");

    public void Log(string message) => _writer?.WriteLine($"{_clock.GetUtcNow():u} {message.TrimEnd()}");

    public void Dispose() => _writer?.Dispose();
}
