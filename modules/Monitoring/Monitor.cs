using Engine;

namespace Qel.Modules;

/// <summary>Health reports of one module.</summary>
public sealed class Monitor(string id, IReadOnlyDictionary<string, string>? defaultParameters = null)
{
    private const string Wrapper = "com.qel.libs.monitoring.engine.MonitoringWrapper";

    public string Id => id;

    /// <summary>What every event of this monitor carries.</summary>
    public IReadOnlyDictionary<string, string> DefaultParameters { get; } = defaultParameters ?? new Dictionary<string, string>();

    /// <param name="parameters">Take the place of defaults with the same names.</param>
    public void LogEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null)
    {
        var all = new Dictionary<string, string>(DefaultParameters);
        foreach (var (name, value) in parameters ?? new Dictionary<string, string>())
            all[name] = value;
        EngineHost.Current!.Phone.Call(Wrapper, "send", $"{id}.{eventId}", AndroidUtils.HashMapFromDictionary(all));
    }
}
