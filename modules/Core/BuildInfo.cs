using Logging;
using Qel.Modules;

namespace Qel;

/// <summary>The build of the game that runs, and the one that ran before.</summary>
public sealed class BuildInfo : AutoCreateManager<BuildInfo>
{
    private const string LastRunKey = "LastRunBuildNumber";

    private BuildInfoData? _data;
    private string? _lastRunBuildNumber;

    /// <summary>What the build wrote down about itself, or null when it did not.</summary>
    public static BuildInfoData? Data => Instance?._data;

    public static string BuildNumber => Data?.BuildNumber ?? "";

    public static string AppVersion => Data?.AppVersion ?? "";

    /// <summary>The build that ran the last time; empty at the first start, null when this build does not know itself.</summary>
    public static string? LastRunBuildNumber => Instance?._lastRunBuildNumber;

    public static bool HasBuildNumberChanged => Data is { } data && data.BuildNumber != LastRunBuildNumber;

    protected override void OnCreated()
    {
        base.OnCreated();
        _data = BuildInfoData.Of(Host);
        if (_data == null)
            return;
        Host.Log.Write(LogKind.Info, _data.ToString());
        _lastRunBuildNumber = Host.Preferences.Get(LastRunKey);
        Host.Log.Write(LogKind.Info, $"Last run build number: {_lastRunBuildNumber}");
        Host.Preferences.Set(LastRunKey, _data.BuildNumber);
        Host.Preferences.Save();
    }
}
