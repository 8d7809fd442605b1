using Google.Protobuf;

namespace Qel.Modules;

/// <summary>Sends events to the event service and to all loggers. Also reports updates of the game.</summary>
public sealed class AnalyticsImpl : AutoCreateManager<AnalyticsImpl>, IAnalytics
{
    private const string InstallVersionKey = "AnalyticsInstallVersion";
    private const string PlayerIdHeader = "QelPlayerId";

    private readonly VeltoLogger _velto = new();
    private readonly List<IAnalyticsLogger> _loggers = [];

    public bool Initialized { get; private set; }

    public bool IsEnabled => true;

    public string AdId => _velto.AdId;

    public string ActivationDate => _velto.ActivationDate;

    public bool IsFirstSession => _velto.IsFirstSession;

    public bool IsReinstall => _velto.IsReinstall;

    public int SessionCount => _velto.SessionCount;

    public string FirstInstallId => _velto.FirstInstallId;

    public string FirstInstallAppVersion => _velto.FirstInstallAppVersion;

    public DateTime LastSession => AnalyticsUtils.LastSession;

    /// <summary>Installs the default analytics unless the current host already has others. Initialises the analytics in either case.</summary>
    public static void Install()
    {
        if (Analytics.Current is NullAnalytics && Instance is { } instance)
            Analytics.Current = instance;
        Analytics.Initialize();
    }

    public void Initialize()
    {
        if (Initialized)
            return;
        GDPRHelper.Initialize();
        _loggers.Insert(0, _velto);
        _velto.Initialize();
        foreach (var (name, create) in Host.Service<ModuleSettings>().AnalyticsLoggers)
            TryAddLogger(name, create);
        Initialized = true;
    }

    // Always granted: the game itself asks for consent where the law requires it.
    public void AddTrackingConsentListener(Action<bool> consentBlock) => consentBlock(true);

    public void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false) =>
        _loggers.LogEvent(eventId, parameters, oneTime);

    public void SendEvent(IMessage? message, bool oneTime = false)
    {
        if (message != null)
            SendEvent(ProtobufVeltoParser.GetProtoName(message), ProtobufVeltoParser.ToStringMap(message), oneTime);
    }

    public void LogEvent(string eventId, IReadOnlyDictionary<string, object?>? parameters, bool oneTime = false) => SendEvent(
        eventId,
        (parameters ?? new Dictionary<string, object?>())
            .Where(static p => p.Value != null)
            .ToDictionary(static p => p.Key, static p => p.Value!.ToString() ?? ""),
        oneTime);

    public void SetHeaderModifier(string key, object value) => _velto.SetHeaderModifier(key, value.ToString() ?? "");

    public void AddLogger(IAnalyticsLogger logger)
    {
        if (_loggers.TrueForAll(existing => existing.GetType() != logger.GetType()))
            _loggers.Add(logger);
    }

    public void RemoveLogger(IAnalyticsLogger logger) => _loggers.Remove(logger);

    public void Upload() => _velto.Upload();

    public void VeltoEventThreshold(long threshold) => _velto.SetEventThreshold(threshold);

    public void VeltoPeriodicUploadInterval(long interval) => _velto.SetUploadInterval(interval);

    protected override void OnStarted()
    {
        UpdatePlayerId();
        PlayerProfile.PlayerIdChanged += UpdatePlayerId;
        var previousBuild = Host.Preferences.Get(InstallVersionKey);
        if (previousBuild != BuildInfo.BuildNumber)
            SendEvent("AppUpdate", new Dictionary<string, string> { ["OldVersion"] = previousBuild });
        Host.Preferences.Set(InstallVersionKey, BuildInfo.BuildNumber);
        Host.Preferences.Save();
    }

    protected override void OnPaused(bool paused)
    {
        if (paused)
            AnalyticsUtils.LastSession = AppDateTime.UtcNow;
        Host.Preferences.Save();
    }

    private void TryAddLogger(string name, Func<IAnalyticsLogger> create)
    {
        try
        {
            AddLogger(create());
        }
        catch (Exception error)
        {
            Host.Report(error, this);
            new Monitor("Analytics").LogEvent("faildToInstantiate", new Dictionary<string, string> { ["logger"] = name });
        }
    }

    private void UpdatePlayerId()
    {
        if (PlayerProfile.PlayerId is { Length: > 0 } id)
            SetHeaderModifier(PlayerIdHeader, id);
    }
}
