using Engine;
using Logging;

namespace Qel.Modules.Device;

/// <summary>Stands in for the crash-reporting SDK: writes what it is told into a file beside the player's preferences.</summary>
public sealed class FirebaseSdk : IDisposable
{
    private readonly LogFile _file = new(Path.Combine(EngineHost.Current!.DataFolder, "crash-reports.log"), maxBytes: 1024 * 1024);
    private readonly TimeProvider _clock = EngineHost.Current!.Settings.Clock;

    /// <summary>Whether the SDK can work on this device.</summary>
    public Task<bool> CheckDependencies() => Task.FromResult(true);

    public void SetUserId(string userId) => Log($"User: {userId}");

    public void SetCustomKey(string key, string value) => Log($"{key} = {value}");

    public void Log(string message) => _file.WriteLine($"{_clock.GetUtcNow():u} {message.TrimEnd()}");

    public void Dispose() => _file.Dispose();
}
