using Engine.Loop;
using Google.Protobuf;

namespace Qel.Modules;

/// <summary>
/// Forwards events to analytics services and provides data about the installation. The platform has an interface with the same name.
/// </summary>
public interface IAnalytics
{
    bool Initialized { get; }

    bool IsEnabled { get; }

    /// <summary>The advertising id of this device, or an empty string.</summary>
    string AdId { get; }

    /// <summary>When the game was first started on this device.</summary>
    string ActivationDate { get; }

    bool IsFirstSession { get; }

    bool IsReinstall { get; }

    int SessionCount { get; }

    string FirstInstallId { get; }

    string FirstInstallAppVersion { get; }

    /// <summary>When the last session ended, or the current time if there was none.</summary>
    DateTime LastSession { get; }

    /// <summary>Adds a callback that receives whether the player may be tracked.</summary>
    void AddTrackingConsentListener(Action<bool> consentBlock);

    void Initialize();

    /// <param name="oneTime">Marks an event that should only count once per installation. Desktops still record every call.</param>
    void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false);

    /// <summary>Sends a message as an event. Its type is the event's name, and its fields are the parameters.</summary>
    void SendEvent(IMessage? message, bool oneTime = false);

    /// <summary>Sets a header that the event service adds to all later events.</summary>
    void SetHeaderModifier(string key, object value);

    /// <summary>Adds a logger that receives all later events. Some implementations only accept one logger of each type.</summary>
    void AddLogger(IAnalyticsLogger logger);

    void RemoveLogger(IAnalyticsLogger logger);

    /// <summary>Sends an event with parameters of any type. Parameters without a value are left out.</summary>
    void LogEvent(string eventId, IReadOnlyDictionary<string, object?>? parameters, bool oneTime = false);

    /// <summary>Asks the event service to upload all waiting events.</summary>
    void Upload();

    /// <summary>Sets the number of waiting events that triggers an upload.</summary>
    void VeltoEventThreshold(long threshold);

    /// <summary>Sets the maximum time that events wait for an upload, in seconds.</summary>
    void VeltoPeriodicUploadInterval(long interval);
}

/// <summary>Receives all analytics events.</summary>
public interface IAnalyticsLogger
{
    void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime);
}

public static class AnalyticsLoggers
{
    private static readonly Dictionary<string, string> NoParameters = [];

    /// <summary>Sends an event to all loggers. An error in one of them does not affect the others.</summary>
    public static void LogEvent(
        this IReadOnlyCollection<IAnalyticsLogger> loggers, string eventId, IReadOnlyDictionary<string, string>? parameters, bool oneTime)
    {
        Action<IAnalyticsLogger> log = logger => logger.LogEvent(eventId, parameters ?? NoParameters, oneTime);
        foreach (var logger in loggers.ToArray())
            log.Raise(logger);
    }
}
