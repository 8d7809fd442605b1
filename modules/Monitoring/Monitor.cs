using Engine;

namespace Qel.Modules;

/// <summary>Sends health reports for a module.</summary>
public sealed class Monitor(string id, IReadOnlyDictionary<string, string>? defaultParameters = null)
{
    private const string Wrapper = "com.qel.libs.monitoring.engine.MonitoringWrapper";

    public string Id => id;

    /// <summary>Parameters that are added to all events of this monitor.</summary>
    public IReadOnlyDictionary<string, string> DefaultParameters { get; } = defaultParameters ?? new Dictionary<string, string>();

    /// <param name="parameters">These replace default parameters with the same names.</param>
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null)
    {
        var all = new Dictionary<string, string>(DefaultParameters);
        foreach (var (name, value) in parameters ?? new Dictionary<string, string>())
            all[name] = value;
        EngineHost.Current!.Phone.Call(Wrapper, "send", $"{id}.{eventId}", AndroidUtils.HashMapFromDictionary(all));
    }
}
