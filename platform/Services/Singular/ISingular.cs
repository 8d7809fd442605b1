namespace Orvalis.Platform;

/// <summary>Reports events and revenue to the attribution service and receives links from it.</summary>
public interface ISingular
{
    IReadOnlyDictionary<string, string> GetGlobalProperties();

    /// <summary>Sets a global property. Returns false if it already exists and must not be overridden.</summary>
    bool SetGlobalProperty(string key, string value, bool overrideExisting);

    void UnsetGlobalProperty(string key);

    void ClearGlobalProperties();

    void SetSingularLinkHandler(SingularLinkHandler handler);

    void SetDeferredDeepLinkHandler(SingularDeferredDeepLinkHandler handler);

    void SendEvent(string name);

    void SendCustomRevenueEvent(string eventName, string currency, double amount);
}

/// <summary>Receives the links through which the player opens the game.</summary>
public interface SingularLinkHandler
{
    void OnSingularLinkResolved(SingularLinkParams link);
}

/// <summary>Receives a link that the player followed before they installed the game.</summary>
public interface SingularDeferredDeepLinkHandler
{
    void OnDeferredDeepLink(string link);
}

public sealed record SingularLinkParams(string DeepLink, string Passthrough, bool IsDeferred, IReadOnlyDictionary<string, string> UrlParameters);
