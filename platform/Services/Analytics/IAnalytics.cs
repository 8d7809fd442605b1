using Google.Protobuf;
using Qel.Modules;

namespace Orvalis.Platform.Analytics;

/// <summary>
/// The platform's analytics: hands events to the event service and to all who listen. This game reports through the
/// older modules' interface of the same name.
/// </summary>
public interface IAnalytics : IDisposable
{
    bool IsInitialized => true;

    /// <param name="oneTime">Whether the event counts only once for each install.</param>
    void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false);

    /// <summary>Sends an event that is named and described by a message.</summary>
    void SendEvent(IMessage? message, bool oneTime = false);

    /// <summary>Adds something that the event service keeps with every later event; who the player is cannot be changed.</summary>
    void SetIdentifier(string key, object? value);

    void AddLogger(IAnalyticsLogger logger);

    void RemoveLogger(IAnalyticsLogger logger);

    /// <summary>Sends off at once what waits for more.</summary>
    void TriggerAllEventsUpload();

    /// <summary>Tells once whether the player may be tracked.</summary>
    void AddTrackingConsentListener(Action<bool> callback);

    void IDisposable.Dispose()
    {
        // Most analytics have nothing to end.
    }
}

/// <summary>The identifiers that say who the player is, which games cannot change.</summary>
public static class AnalyticsConstants
{
    public const string ReservedAccountIdKey = "ORVAccountId";
    public const string ReservedLegacyPlayerIdKey = "QelPlayerId";
}
