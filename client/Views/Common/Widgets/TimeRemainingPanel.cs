using Engine.Content;
using Engine.Interface;
using Qel;
using Taloran.Client.App;

namespace Taloran.Client.Views.Common;

/// <summary>
/// Shows the time left on a panel, which is hidden when the time is up. If this component is on the text element itself, the text
/// stays visible and uses a shorter format.
/// </summary>
public sealed class TimeRemainingPanel : Element
{
    [Authored(Optional = true)]
    private Text? _timeRemaining;

    private DateTime? _expiresAt;
    private Action? _expirationAction;
    private long _shownSeconds;

    /// <param name="expiresAt">When the countdown ends. The text is empty for <see cref="DateTime.MaxValue"/>.</param>
    /// <param name="onExpiration">Called once when the countdown has ended.</param>
    public void SetupWithExpirationTime(DateTime expiresAt, Action? onExpiration = null)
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
            Object.ActiveSelf = _timeRemaining == null;
            var action = _expirationAction;
            _expirationAction = null;
            action?.Invoke();
            if (_timeRemaining != null)
                return;
            remaining = TimeSpan.Zero;
        }
        var seconds = (long)Math.Ceiling(remaining.TotalSeconds);
        if (seconds == _shownSeconds)
            return;
        _shownSeconds = seconds;
        (_timeRemaining ?? Require<Text>()).Content =
            expiresAt == DateTime.MaxValue ? ""
            : _timeRemaining == null ? TimeUtils.FormatTimeSpanShorter(remaining)
            : TimeUtils.FormatTimeSpanShorterFixedSize(remaining);
    }
}
