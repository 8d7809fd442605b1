using System.Globalization;

namespace Qel.Modules;

/// <summary>
/// Measures how long players wait, for example until the game has started, and reports the times as events. This game does not use it.
/// </summary>
public sealed class GameQualityAnalytics : AutoCreateManager<GameQualityAnalytics>
{
    // Predefined timer ids for StartTimer and StopTimer, and their prefix.
    public const string EventPrefix = "QelMonitor_";
    public const string StartupEventName = EventPrefix + "Startup";
    public const string MatchmakeSuccessEventName = EventPrefix + "MatchmakeSuccess";
    public const string MatchmakeCancelEventName = EventPrefix + "MatchmakeCancel";
    public const string GameLoadEventName = EventPrefix + "GameLoad";

    /// <summary>When each timer was started, by timer id.</summary>
    private readonly Dictionary<string, long> _startTimes = [];

    /// <summary>Starts measuring how long the game takes to start.</summary>
    public static void Initialize() => Create();

    public void EndStartupLoading() => StopTimer(StartupEventName, sendAnalytics: true);

    public void StartMatchmaking()
    {
        StartTimer(MatchmakeSuccessEventName);
        StartTimer(MatchmakeCancelEventName);
    }

    public void EndMatchmaking() => FinishMatchmaking(found: true);

    public void CancelMatchmaking() => FinishMatchmaking(found: false);

    public void StartGameLoading() => StartTimer(GameLoadEventName);

    public void EndGameLoading() => StopTimer(GameLoadEventName, sendAnalytics: true);

    public void StartCustomMetric(string metricId) => StartTimer(EventPrefix + metricId);

    public void CancelCustomMetric(string metricId) => StopTimer(EventPrefix + metricId, sendAnalytics: false);

    public void EndCustomMetric(string metricId) => StopTimer(EventPrefix + metricId, sendAnalytics: true);

    protected override void OnCreated()
    {
        base.OnCreated();
        Analytics.Initialize();
        StartTimer(StartupEventName);
    }

    private void FinishMatchmaking(bool found)
    {
        StopTimer(MatchmakeSuccessEventName, found);
        StopTimer(MatchmakeCancelEventName, !found);
    }

    /// <summary>Starts a timer unless it is already running.</summary>
    /// <param name="timerId">Also the name of the event that reports the time.</param>
    public void StartTimer(string timerId) => _startTimes.TryAdd(timerId, Host.Settings.Clock.GetTimestamp());

    /// <summary>Stops a timer if it is running.</summary>
    public void StopTimer(string timerId, bool sendAnalytics)
    {
        if (!_startTimes.Remove(timerId, out var start) || !sendAnalytics)
            return;
        var elapsed = (long)Host.Settings.Clock.GetElapsedTime(start).TotalMilliseconds;
        Analytics.SendEvent(timerId, new Dictionary<string, string> { ["elapsedTime"] = elapsed.ToString(CultureInfo.InvariantCulture) });
    }
}
