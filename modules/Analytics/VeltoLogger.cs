/*
 * Turns each member into a call through the host's Phone, by class and method name, so the strings
 * here must match the methods of the registered classes. Nothing is cached: each property asks the
 * service again.
 */
using Engine;

namespace Qel.Modules;

/// <summary>Sends events to the phone's native event service.</summary>
internal sealed class VeltoLogger : IAnalyticsLogger
{
    private const string Wrapper = "com.qel.libs.analytics.engine.AnalyticsWrapper";
    private const string Retriever = "com.qel.libs.analytics.AnalyticsInfoRetriever";

    // A phone uploads waiting events when there are this many, or after this number of seconds.
    private const long EventThreshold = 30, UploadInterval = 30;

    /// <summary>
    /// Asked from the retriever class, while the other values come from the wrapper.
    /// </summary>
    public string AdId => EngineHost.Current!.Phone.Call<string>(Retriever, "getAdvertisingId");

    public string ActivationDate => Call<string>("GetActivationDate");

    public bool IsFirstSession => Call<bool>("IsFirstRun");

    public bool IsReinstall => Call<bool>("IsReinstall");

    public int SessionCount => Call<int>("GetSessionCount");

    public string FirstInstallId => Call<string>("GetFirstInstallId");

    public string FirstInstallAppVersion => Call<string>("GetFirstInstallAppVersion");

    /// <summary>
    /// Run this before reading the session values. On desktops, each call adds one to the stored
    /// session count, so a second call during the first run makes it 2 and IsFirstSession false.
    /// </summary>
    public void Initialize() => Call("Init", false, EngineHost.Current!.Service<ModuleSettings>().AnalyticsAppKey, EventThreshold, UploadInterval);

    /// <summary>
    /// Keys and values travel as two arrays that the desktop service pairs by position, so both
    /// must be in the same order.
    /// </summary>
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime) =>
        Call("LogEvent", eventId, parameters.Keys.ToArray(), parameters.Values.ToArray(), parameters.Count, oneTime);

    public void SetHeaderModifier(string key, string value) => Call("AddHeaderModifier", key, value);

    public void Upload() => Call("TriggerAllEventsUpload");

    public void SetEventThreshold(long threshold) => Call("EventCountThreshold", threshold);

    public void SetUploadInterval(long interval) => Call("PeriodicUploadInterval", interval);

    private static T Call<T>(string method) => EngineHost.Current!.Phone.Call<T>(Wrapper, method);

    private static void Call(string method, params object[] arguments) => EngineHost.Current!.Phone.Call(Wrapper, method, arguments);
}
