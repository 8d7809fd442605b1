using Engine;
using Logging;

namespace Qel.Modules.Device;

/// <summary>Simulates the crash-reporting SDK. Writes all reports to a file in the game's data folder.</summary>
public sealed class FirebaseSdk : IDisposable
{
    private readonly LogFile _file = new(Path.Combine(EngineHost.Current!.DataFolder, "crash-reports.log"), maxBytes: 1024 * 1024);
    private readonly TimeProvider _clock = EngineHost.Current!.Settings.Clock;

    /// <summary>Returns whether the SDK works on this device.</summary>
    public Task<bool> CheckDependencies() => Task.FromResult(true);

    public void SetUserId(string userId) => Log($"User: {userId}");

    public void SetCustomKey(string key, string value) => Log($"{key} = {value}");

    public void Log(string message) => _file.WriteLine($"{_clock.GetUtcNow():u} {message.TrimEnd()}");

    public void Dispose() => _file.Dispose();
}
