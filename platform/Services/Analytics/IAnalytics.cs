using Google.Protobuf;
using Qel.Modules;

namespace Orvalis.Platform.Analytics;

/// <summary>
/// The platform's analytics. Events go to the event service and to all other loggers. This game reports through the interface of
/// the same name in the modules.
/// </summary>
public interface IAnalytics : IDisposable
{
    bool IsInitialized => true;

    /// <param name="oneTime">Asks the loggers to record the event only once. Some ignore this.</param>
    void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false);

    /// <summary>Sends an event whose name and parameters come from a message.</summary>
    void SendEvent(IMessage? message, bool oneTime = false);

    /// <summary>Sets a value that the event service stores with all later events. Ignores the keys in <see cref="AnalyticsConstants"/>.</summary>
    void SetIdentifier(string key, object? value);

    void AddLogger(IAnalyticsLogger logger);

    void RemoveLogger(IAnalyticsLogger logger);

    /// <summary>Asks the event service to upload all pending events.</summary>
    void TriggerAllEventsUpload();

    /// <summary>Calls back once, as soon as it is known whether the player may be tracked.</summary>
    void AddTrackingConsentListener(Action<bool> callback);

    void IDisposable.Dispose()
    {
        // Optional: some implementations have nothing to dispose of.
    }
}

/// <summary>The keys under which events contain the player's ID. Games cannot change these values.</summary>
public static class AnalyticsConstants
{
    public const string ReservedAccountIdKey = "ORVAccountId";
    public const string ReservedLegacyPlayerIdKey = "QelPlayerId";
}
