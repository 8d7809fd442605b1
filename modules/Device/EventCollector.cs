using System.Globalization;
using Engine;
using Newtonsoft.Json;

namespace Qel.Modules.Device;

/// <summary>The event service for desktops. Writes the game's events to a file on this computer and uploads nothing.</summary>
public sealed class EventCollector(EngineHost host)
{
    private const string
        InstallId = "Device.InstallId",
        InstallVersion = "Device.InstallVersion",
        Activation = "Device.Activation",
        Sessions = "Device.Sessions";
    private const int MaxFileSize = 1 << 20;

    private readonly Dictionary<string, string> _headers = [];
    private Action<double>? _sessionClosed;
    private long _sessionStart;

    private string LogPath => Path.Combine(host.DataFolder, "events.log");

    public void Init(bool isDebugBuild, string appKey, long eventThreshold, long uploadInterval)
    {
        var preferences = host.Preferences;
        preferences.Set(Sessions, GetSessionCount() + 1);
        if (preferences.Has(InstallId))
            return;
        preferences.Set(InstallId, Guid.NewGuid().ToString());
        preferences.Set(InstallVersion, host.Application.Version);
        preferences.Set(Activation, host.Settings.Clock.GetUtcNow().ToString("yyyy-MM-dd", CultureInfo.InvariantCulture));
        preferences.Save();
    }

    /// <summary>
    /// Starts the service for the platform. Unlike the other overload, this stores nothing about installations and sessions, because the
    /// platform counts them itself.
    /// </summary>
    /// <param name="sessionClosed">Called when the game is paused, with the number of milliseconds that it was active.</param>
    public void Init(
        bool isDebugBuild,
        string appId,
        string accountId,
        string deviceId,
        string installId,
        string firstInstallDate,
        string firstVersion,
        string firstBuildNumber,
        bool isReinstall,
        Action<double> sessionClosed,
        string legacyAppId)
    {
        if (_sessionClosed == null)
            host.Application.Paused += CountSession;
        _sessionClosed = sessionClosed;
        _sessionStart = host.Settings.Clock.GetTimestamp();
    }

    public void LogEvent(string eventId, string[] keys, string[] values, int count, bool oneTime) =>
        Write(eventId, keys.Zip(values).ToDictionary(static p => p.First, static p => p.Second));

    /// <summary>Records a health report from a module.</summary>
    public void send(string eventId, Dictionary<string, string> parameters) => Write(eventId, parameters);

    public void AddHeaderModifier(string key, string value) => _headers[key] = value;

    public void TriggerAllEventsUpload()
    {
    }

    public void EventCountThreshold(long threshold)
    {
    }

    public void PeriodicUploadInterval(long interval)
    {
    }

    public bool IsFirstRun() => GetSessionCount() <= 1;

    /// <summary>Always false: desktops do not remember uninstalled games.</summary>
    public bool IsReinstall() => false;

    public int GetSessionCount() => host.Preferences.Get(Sessions, 0);

    public string GetActivationDate() => host.Preferences.Get(Activation);

    public string GetFirstInstallId() => host.Preferences.Get(InstallId);

    public string GetFirstInstallAppVersion() => host.Preferences.Get(InstallVersion);

    /// <summary>Always empty: desktops have no advertising id.</summary>
    public string getAdvertisingId() => "";

    private void CountSession(bool paused)
    {
        if (paused)
            _sessionClosed!(host.Settings.Clock.GetElapsedTime(_sessionStart).TotalMilliseconds);
        else
            _sessionStart = host.Settings.Clock.GetTimestamp();
    }

    private void Write(string name, Dictionary<string, string> parameters)
    {
        var line = JsonConvert.SerializeObject(new { time = host.Settings.Clock.GetUtcNow(), name, parameters, headers = _headers });
        try
        {
            var file = new FileInfo(LogPath);
            if (file.Exists && file.Length > MaxFileSize)
                file.MoveTo(LogPath + ".old", overwrite: true);
            System.IO.File.AppendAllText(LogPath, line + "\n");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // An event that cannot be written must not stop the game.
            host.Report(error, this);
        }
    }
}
