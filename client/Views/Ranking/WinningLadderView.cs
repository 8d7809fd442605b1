using Engine.Content;
using Engine.Interface;
using Taloran.Client.App;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Ranking;

public sealed class WinningLadderView : AnimatedView
{
    [Authored]
    private Text _season = null!;

    [Authored]
    private Text _timeRemaining = null!;

    private TimeSpan _timeLeft;
    private double _openedAt;
    private int _secondsOpen = -1;

    [Authored]
    public ScrollableCellGrid RankingGrid { get; private set; } = null!;

    public void SetupInfo(int season, TimeSpan timeLeft)
    {
        _season.Content = $"Season {season}";
        (_timeLeft, _openedAt, _secondsOpen) = (timeLeft, Host.Time, -1);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        var seconds = (int)(Host.Time - _openedAt);
        var remaining = _timeLeft - TimeSpan.FromSeconds(seconds);
        if (seconds == _secondsOpen || remaining < TimeSpan.Zero)
            return;
        _secondsOpen = seconds;
        _timeRemaining.Content = $"Ladder ends in {TimeUtils.FormatTimeSpanShorterTimeLeft(remaining)}";
    }
}
