using Engine;

namespace Qel.Modules;

/// <summary>Hands events to the phone's own event service, which collects and uploads them.</summary>
internal sealed class VeltoLogger : IAnalyticsLogger
{
    private const string Wrapper = "com.qel.libs.analytics.engine.AnalyticsWrapper";
    private const string Retriever = "com.qel.libs.analytics.AnalyticsInfoRetriever";

    // The largest batch, and the seconds after which a smaller one is sent.
    private const long EventThreshold = 30, UploadInterval = 30;

    public string AdId => EngineHost.Current!.Phone.Call<string>(Retriever, "getAdvertisingId");

    public string ActivationDate => Ask<string>("GetActivationDate");

    public bool IsFirstSession => Ask<bool>("IsFirstRun");

    public bool IsReinstall => Ask<bool>("IsReinstall");

    public int SessionCount => Ask<int>("GetSessionCount");

    public string FirstInstallId => Ask<string>("GetFirstInstallId");

    public string FirstInstallAppVersion => Ask<string>("GetFirstInstallAppVersion");

    public void Initialize() => Tell("Init", false, EngineHost.Current!.Service<ModuleSettings>().AnalyticsAppKey, EventThreshold, UploadInterval);

    public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) =>
        Tell("LogEvent", eventId, parameters.Keys.ToArray(), parameters.Values.ToArray(), parameters.Count, oneTime);

    public void SetHeaderModifier(string key, string value) => Tell("AddHeaderModifier", key, value);

    public void Upload() => Tell("TriggerAllEventsUpload");

    public void SetEventThreshold(long threshold) => Tell("EventCountThreshold", threshold);

    public void SetUploadInterval(long interval) => Tell("PeriodicUploadInterval", interval);

    private static T Ask<T>(string method) => EngineHost.Current!.Phone.Call<T>(Wrapper, method);

    private static void Tell(string method, params object[] arguments) => EngineHost.Current!.Phone.Call(Wrapper, method, arguments);
}
