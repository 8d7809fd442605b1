using Logging;
using Qel.Modules;

namespace Qel;

/// <summary>Information about the current build of the game, and about the build that ran before.</summary>
public sealed class BuildInfo : AutoCreateManager<BuildInfo>
{
    private const string LastRunKey = "LastRunBuildNumber";

    private BuildInfoData? _data;
    private string? _lastRunBuildNumber;

    /// <summary>The data that is stored with the current build, or null if there is none.</summary>
    public static BuildInfoData? Data => Instance?._data;

    public static string BuildNumber => Data?.BuildNumber ?? "";

    public static string AppVersion => Data?.AppVersion ?? "";

    /// <summary>The build number at the previous start. Empty at the first start, and null if the current build has no data.</summary>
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
