using System.Collections.Specialized;
using System.Globalization;
using Engine;

namespace Qel.Modules;

/// <summary>Remote configuration: settings that can be changed on a server, without a new build of the game.</summary>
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

    /// <summary>Raised instead of <see cref="Changed"/> if a new document is the same as the current one.</summary>
    public static event Action? ConfigUnchanged
    {
        add => Document.ConfigUnchanged += value;
        remove => Document.ConfigUnchanged -= value;
    }

    /// <summary>The document and its events. They belong to the host and do not depend on this component.</summary>
    public static RemoteDocument Document => EngineHost.Current!.Service(CreateDocument);

    public static bool Initialized => IsValid;

    public static void Initialize() => Create();

    /// <param name="clientGet">Sends the requests for the document, instead of the modules' own HTTP client.</param>
    public static void Initialize(HTTPClientGet clientGet)
    {
        Document.ClientGet = clientGet;
        Create();
    }

    /// <inheritdoc cref="RemoteDocument.ForceUpdate"/>
    public static void ForceUpdate() => Document.ForceUpdate();

    /// <summary>Adds parameters to all later requests for the document.</summary>
    public static void AddCustomParameters(NameValueCollection? customParameters) => Document.AddCustomParameters(customParameters);

    /// <summary>Returns all parameters that the server receives.</summary>
    public static NameValueCollection GetQueryParameters() => Document.GetQueryParameters();

    /// <inheritdoc cref="RemoteDocument.UpdateLocalConfig"/>
    public static void UpdateLocalConfig(string? newConfig) => Document.UpdateLocalConfig(newConfig);

    /// <summary>Returns a part of the current document, or the given value if there is no such part.</summary>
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

    /// <summary>Creates the document and reports the result of each download.</summary>
    private static RemoteDocument CreateDocument(EngineHost host)
    {
        var document = new RemoteDocument(host, "RemoteConfig.CacheData", () => CreateQueryParameters(host));
        var monitor = new Monitor("RemoteConfig");
        // Measured with timestamps because the time of day may stand still or jump while the game starts.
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
