namespace Orvalis.Platform;

/// <summary>Reports installs, events and revenue to the attribution service.</summary>
public interface ISingular
{
    IReadOnlyDictionary<string, string> GetGlobalProperties();

    /// <summary>Sets a property that goes with every event; answers whether it was taken.</summary>
    bool SetGlobalProperty(string key, string value, bool overrideExisting);

    void UnsetGlobalProperty(string key);

    void ClearGlobalProperties();

    void SetSingularLinkHandler(SingularLinkHandler handler);

    void SetDeferredDeepLinkHandler(SingularDeferredDeepLinkHandler handler);

    void SendEvent(string name);

    void SendCustomRevenueEvent(string eventName, string currency, double amount);
}

/// <summary>Hears of links that led the player into the game.</summary>
public interface SingularLinkHandler
{
    void OnSingularLinkResolved(SingularLinkParams link);
}

/// <summary>Hears of a link that the player followed before the game was installed.</summary>
public interface SingularDeferredDeepLinkHandler
{
    void OnDeferredDeepLink(string link);
}

/// <summary>What a resolved link says.</summary>
public sealed record SingularLinkParams(string DeepLink, string Passthrough, bool IsDeferred, IReadOnlyDictionary<string, string> UrlParameters);
