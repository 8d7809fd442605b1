using System.Collections;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Gameplay;

namespace Taloran.Client.Views.Home;

/// <summary>Shows the player and an empty place for the opponent during the search.</summary>
public sealed class MatchmakingView : View
{
    private const float FadeTime = 0.5f;
    private const float NoticeTime = 2;

    [Authored]
    private Text _estimatedTimeLabel = null!;

    [Authored]
    private Button _cancelButton = null!;

    [Authored]
    private CanvasGroup _cancelGroup = null!;

    private int _shownTime;
    private float _noticeTime;

    public event Action? CancelButtonAction;

    /// <summary>The player's banner.</summary>
    [Authored]
    public PlayerView Home { get; private set; } = null!;

    /// <summary>The estimated time that is left, in seconds, or -1 if it is unknown.</summary>
    public float EstimatedTime { get; set; } = -1;

    /// <summary>Shows a notice for at least two seconds, until an estimated time replaces it.</summary>
    public void ShowNotice(string text) => (_estimatedTimeLabel.Content, _noticeTime) = (text, NoticeTime);

    /// <summary>Waits for a number of seconds and then shows the button that cancels the search.</summary>
    public void ShowCancel(float seconds) => StartRoutine(DelayShowCancel(seconds));

    public void OnCancelButton()
    {
        _cancelButton.Interactable = false;
        CancelButtonAction?.Invoke();
    }

    protected override void OnCreated() => _estimatedTimeLabel.Content = "Requested match";

    protected override void OnFrame()
    {
        base.OnFrame();
        _noticeTime -= Host.FrameTime;
        if (EstimatedTime <= 0)
            return;
        if (_noticeTime <= 0 && (int)EstimatedTime != _shownTime)
        {
            _shownTime = (int)EstimatedTime;
            _estimatedTimeLabel.Content = $"Estimated time {_shownTime} sec";
        }
        EstimatedTime = Math.Max(EstimatedTime - Host.FrameTime, 0);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        CancelButtonAction = null;
    }

    private IEnumerator DelayShowCancel(float seconds)
    {
        _cancelGroup.Alpha = 0;
        yield return seconds;
        _cancelButton.Object.ActiveSelf = true;
        _cancelGroup.TweenAlpha(1, FadeTime);
    }
}
