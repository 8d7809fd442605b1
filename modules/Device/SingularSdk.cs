using Engine;
using Logging;

namespace Qel.Modules.Device;

/// <summary>Simulates the attribution SDK. Stores the global properties and writes events to the log.</summary>
public sealed class SingularSdk
{
    private readonly EngineHost _host = EngineHost.Current ?? throw new InvalidOperationException("The SDK needs a current host.");
    private readonly Dictionary<string, string> _properties = [];

    public bool IsInitialized { get; private set; }

    public string? CustomUserId { get; set; }

    public IReadOnlyDictionary<string, string> GlobalProperties => _properties;

    /// <summary>On a phone, called for links that have led the player to the game. Never called on a desktop.</summary>
    public Action<SingularLink>? LinkHandler { get; set; }

    public Action<string>? DeferredDeepLinkHandler { get; set; }

    public void Initialize(SingularSettings settings) => IsInitialized = true;

    public bool SetGlobalProperty(string key, string value, bool overrideExisting)
    {
        if (!overrideExisting && _properties.ContainsKey(key))
            return false;
        _properties[key] = value;
        return true;
    }

    public void UnsetGlobalProperty(string key) => _properties.Remove(key);

    public void ClearGlobalProperties() => _properties.Clear();

    public void Event(string name) => _host.Log.Write(LogKind.Info, $"[Singular] event {name}");

    public void CustomRevenue(string eventName, string currency, double amount) =>
        _host.Log.Write(LogKind.Info, FormattableString.Invariant($"[Singular] event {eventName} with revenue of {amount} {currency}"));
}

/// <summary>The game's credentials and options for the attribution service.</summary>
public sealed record SingularSettings(string ApiKey, string ApiSecret)
{
    public string FacebookAppId { get; init; } = "";

    public bool SKANEnabled { get; init; } = true;

    public bool ManualSKANConversionManagement { get; init; } = true;

    public TimeSpan WaitForTrackingAuthorization { get; init; } = TimeSpan.FromSeconds(60);

    public TimeSpan SessionTimeout { get; init; } = TimeSpan.FromSeconds(45);

    public override string ToString() => nameof(SingularSettings);
}

public sealed record SingularLink(string DeepLink, string Passthrough, bool IsDeferred, IReadOnlyDictionary<string, string> UrlParameters);
