using System.Collections.Specialized;
using System.Globalization;
using Engine;

namespace Qel.Modules;

/// <summary>Remote configuration: settings by which those who run the game can change it without a new build.</summary>
public sealed class RemoteConfig : AutoCreateManager<RemoteConfig>
{
    public const string ApiVersion = "2.1.0";

    private readonly Monitor _monitor = new("RemoteConfig");
    private DateTime _begun;

    /// <summary>The document and all that happens to it.</summary>
    public RemoteDocument Document { get; private set; } = null!;

    public static void Initialize() => Create();

    /// <summary>A part of the current document, or the given value when it has no such part.</summary>
    public static T Get<T>(string rootElement, T? missing = null) where T : class, new() => Instance?.Document.Get(rootElement, missing) ?? missing ?? new T();

    protected override void OnCreated()
    {
        base.OnCreated();
        Document = new RemoteDocument(Host, "RemoteConfig.CacheData", Describe);
        Document.DownloadStarted += () => _begun = AppDateTime.UtcNow;
        Document.DownloadFinished += () => Report(null);
        Document.DownloadFailed += Report;
        Document.Misread += _ => _monitor.LogEvent("failToDeserializeResponse", new Dictionary<string, string> { ["response"] = Document.Text });
    }

    protected override void OnStarted() => Document.Download();

    protected override void OnPaused(bool paused)
    {
        if (!paused)
            Document.Refresh();
    }

    private NameValueCollection Describe() => new()
    {
        { "region", Region.Id },
        { "language", Region.Locale },
        { "os_v", DeviceInfo.SystemVersion },
        { "device_type", DeviceInfo.Model },
        { "adid", Analytics.AdId },
        { "activation_date", Analytics.ActivationDate },
        { "fiu", Analytics.FirstInstallId },
        { "fresh_install", Analytics.IsFirstSession.ToString() },
        { "platform", "android" },
        { "build_n", BuildInfo.BuildNumber },
        { "lib_v", ApiVersion },
        { "game_v", BuildInfo.AppVersion },
        { "bundle_id", Host.Application.Identifier },
    };

    private void Report(string? failure)
    {
        var parameters = new Dictionary<string, string> { ["success"] = (failure == null).ToString() };
        if (failure != null)
            parameters["response"] = failure;
        parameters["duration"] = ((long)(AppDateTime.UtcNow - _begun).TotalMilliseconds).ToString(CultureInfo.InvariantCulture);
        _monitor.LogEvent("download", parameters);
    }
}
