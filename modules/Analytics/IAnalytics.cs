using Engine.Loop;
using Google.Protobuf;

namespace Qel.Modules;

/// <summary>
/// The analytics that the game reports to: passes events on to those who study them, and knows how the game came to
/// this device. The platform has an interface of the same name.
/// </summary>
public interface IAnalytics
{
    bool Initialized { get; }

    bool IsEnabled { get; }

    /// <summary>The advertising id of this device, or nothing.</summary>
    string AdId { get; }

    /// <summary>When the game was first started on this device.</summary>
    string ActivationDate { get; }

    bool IsFirstSession { get; }

    bool IsReinstall { get; }

    int SessionCount { get; }

    string FirstInstallId { get; }

    string FirstInstallAppVersion { get; }

    /// <summary>When the last session ended.</summary>
    DateTime LastSession { get; }

    /// <summary>Tells whether the player may be tracked.</summary>
    void AddTrackingConsentListener(Action<bool> consentBlock);

    void Initialize();

    /// <param name="oneTime">Whether the event counts only once for each install.</param>
    void SendEvent(string eventId, IReadOnlyDictionary<string, string>? parameters = null, bool oneTime = false);

    /// <summary>Sends an event that is named and described by a message.</summary>
    void SendEvent(IMessage? message, bool oneTime = false);

    /// <summary>Adds something that every later event carries.</summary>
    void SetHeaderModifier(string key, object value);

    /// <summary>Adds a listener to all events; there is only one of each type.</summary>
    void AddLogger(IAnalyticsLogger logger);

    void RemoveLogger(IAnalyticsLogger logger);

    /// <summary>Sends an event whose parameters are not text yet; those without a value are left out.</summary>
    void LogEvent(string eventId, IReadOnlyDictionary<string, object?>? parameters, bool oneTime = false);

    /// <summary>Sends off at once what waits for more.</summary>
    void Upload();

    /// <summary>Sets how many events wait for each other.</summary>
    void VeltoEventThreshold(long threshold);

    /// <summary>Sets how long events wait at most, in seconds.</summary>
    void VeltoPeriodicUploadInterval(long interval);
}

/// <summary>A listener to all events.</summary>
public interface IAnalyticsLogger
{
    void LogEvent(string eventId, IReadOnlyDictionary<string, string> parameters, bool oneTime);
}

public static class AnalyticsLoggers
{
    private static readonly Dictionary<string, string> NoParameters = [];

    /// <summary>Tells all listeners of an event, whatever one of them makes of it.</summary>
    public static void LogEvent(this IReadOnlyCollection<IAnalyticsLogger> loggers, string eventId, IReadOnlyDictionary<string, string>? parameters, bool oneTime)
    {
        Action<IAnalyticsLogger> log = logger => logger.LogEvent(eventId, parameters ?? NoParameters, oneTime);
        foreach (var logger in loggers.ToArray())
            log.Raise(logger);
    }
}
