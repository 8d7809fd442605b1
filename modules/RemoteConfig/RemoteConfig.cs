using System.Collections.Specialized;
using System.Globalization;
using Engine;

namespace Qel.Modules;

/// <summary>Remote configuration: settings by which those who run the game can change it without a new build.</summary>
public sealed class RemoteConfig : AutoCreateManager<RemoteConfig>
{
    public const string ApiVersion = "2.1.0";

    public static event Action? DownloadStarted
    {
        add => Document.DownloadStarted += value;
        remove => Document.DownloadStarted -= value;
    }

    public static event Action? DownloadFinished
    {
        add => Document.DownloadFinished += value;
        remove => Document.DownloadFinished -= value;
    }

    public static event Action? DownloadFailed
    {
        add => Document.DownloadFailed += value;
        remove => Document.DownloadFailed -= value;
    }

    public static event Action? Changed
    {
        add => Document.Changed += value;
        remove => Document.Changed -= value;
    }

    /// <summary>Raised when a download has brought nothing new.</summary>
    public static event Action? ConfigUnchanged
    {
        add => Document.ConfigUnchanged += value;
        remove => Document.ConfigUnchanged -= value;
    }

    /// <summary>The document and all that happens to it, which stay with the host whatever becomes of this component.</summary>
    public static RemoteDocument Document => EngineHost.Current!.Service(CreateDocument);

    public static bool Initialized => IsValid;

    public static void Initialize() => Create();

    /// <param name="clientGet">Sends the requests for the document in the place of the modules' own HTTP client.</param>
    public static void Initialize(HTTPClientGet clientGet)
    {
        Document.ClientGet = clientGet;
        Create();
    }

    /// <inheritdoc cref="RemoteDocument.ForceUpdate"/>
    public static void ForceUpdate() => Document.ForceUpdate();

    /// <summary>Tells the server something more of whom the document is for.</summary>
    public static void AddCustomParameters(NameValueCollection? customParameters) => Document.AddCustomParameters(customParameters);

    /// <summary>All that the server is told.</summary>
    public static NameValueCollection GetQueryParameters() => Document.GetQueryParameters();

    /// <inheritdoc cref="RemoteDocument.UpdateLocalConfig"/>
    public static void UpdateLocalConfig(string? newConfig) => Document.UpdateLocalConfig(newConfig);

    /// <summary>A part of the current document, or the given value when it has no such part.</summary>
    public static T Get<T>(string rootElement, T? missing = null) where T : class, new()
    {
        Create();
        return Document.Get(rootElement, missing);
    }

    protected override void OnStarted() => Document.Download();

    protected override void OnPaused(bool paused)
    {
        if (!paused)
            Document.Refresh();
    }

    /// <summary>Makes the document and reports how each download went.</summary>
    private static RemoteDocument CreateDocument(EngineHost host)
    {
        var document = new RemoteDocument(host, "RemoteConfig.CacheData", () => CreateQueryParameters(host));
        var monitor = new Monitor("RemoteConfig");
        // Not by the time of day, which may stand still or jump while the game starts.
        var (clock, downloadStart) = (host.Settings.Clock, 0L);
        document.DownloadStarted += () => downloadStart = clock.GetTimestamp();
        document.Answered += Report;
        document.Misread += _ => monitor.LogEvent("failToDeserializeResponse", new Dictionary<string, string> { ["response"] = document.Text });
        return document;

        void Report((bool IsSuccess, string Text) response)
        {
            var parameters = new Dictionary<string, string> { ["success"] = response.IsSuccess.ToString() };
            if (!response.IsSuccess)
                parameters["response"] = response.Text;
            parameters["duration"] = ((long)clock.GetElapsedTime(downloadStart).TotalMilliseconds).ToString(CultureInfo.InvariantCulture);
            monitor.LogEvent("download", parameters);
        }
    }

    private static NameValueCollection CreateQueryParameters(EngineHost host) => new()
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
        { "bundle_id", host.Application.Identifier },
    };
}
