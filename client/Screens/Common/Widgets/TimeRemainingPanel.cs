/*
 * Compares an expiry time with the app's clock on each frame and rewrites the label when the whole
 * second changes. Until SetupWithExpirationTime is called it does nothing; calling it again starts
 * a new countdown.
 */
using Engine.Content;
using Engine.Interface;
using Qel;
using Taloran.Client.App;

namespace Taloran.Client.Views.Common;

/// <summary>Counts down to a time and hides when it has come.</summary>
public sealed class TimeRemainingPanel : Element
{
    [Authored]
    private Text _timeRemaining = null!;

    private DateTime? _expiresAt;
    private Action? _expirationAction;
    private long _shownSeconds;

    /// <param name="onExpiration">Called once when the time has come.</param>
    public void SetupWithExpirationTime(DateTime expiresAt, Action? onExpiration)
    {
        (_expiresAt, _expirationAction, _shownSeconds) = (expiresAt, onExpiration, -1);
        Object.ActiveSelf = true;
    }

    protected override void OnFrame()
    {
        if (_expiresAt is not { } expiresAt)
            return;
        var remaining = expiresAt - AppDateTime.UtcNow;
        if (remaining < TimeSpan.Zero)
        {
            Object.ActiveSelf = false;
            // Cleared before the call, so that a callback which sets up a new countdown keeps its
            // new action.
            var action = _expirationAction;
            _expirationAction = null;
            action?.Invoke();
            return;
        }
        // Rounded up, so 0.4 seconds left counts as 1; the -1 from setup never matches.
        var seconds = (long)Math.Ceiling(remaining.TotalSeconds);
        if (seconds == _shownSeconds)
            return;
        _shownSeconds = seconds;
        _timeRemaining.Content = TimeUtils.FormatTimeSpanShorterFixedSize(remaining);
    }
}
