/*
 * Displays two currencies, the level and the experience, either at once through the setters or
 * gradually through AnimateDiff. That starts a routine which works out the old value, lets Count
 * feed the steps to the matching setter, and raises PlayerLeveledUp at the end if the level rose.
 * While a currency is gained the routine holds a flag up, which OnFrame reads to make the icon
 * pulse. Clicks are only passed on as events.
 */
using System.Collections;
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Shows what the player owns and counts every change of it.</summary>
public sealed class TopBarView : View
{
    private const float CountTime = 1;
    private const float FlightTime = 1;
    private const float PulsesPerSecond = 2.2f;

    [Authored]
    private SceneObject _topPanel = null!;

    [Authored]
    private Image _softIcon = null!;

    [Authored]
    private Text _softWalletLabel = null!;

    [Authored]
    private Image _hardIcon = null!;

    [Authored]
    private Text _hardWalletLabel = null!;

    [Authored]
    private PercentageBar _experienceBar = null!;

    [Authored]
    private Text _playerLevel = null!;

    private bool _animateSoft;
    private bool _animateHard;

    public event Action? PressedSoftCurrencyView;

    public event Action? PressedHardCurrencyView;

    public event Action? PressedLevelView;

    /// <summary>Raised with the levels before and after when experience that is being counted leads to a new one.</summary>
    public event Action<int, int>? PlayerLeveledUp;

    /// <summary>Tells levels by experience; without it none are shown.</summary>
    public PlayerConfig? PlayerConfig { get; set; }

    /// <summary>Where flying coins land.</summary>
    public Vector3 SoftCurrencyPosition => CentreOf(_softIcon);

    public Vector3 HardCurrencyPosition => CentreOf(_hardIcon);

    public Vector3 ExperiencePosition => CentreOf(_experienceBar);

    public void SetSoft(int amount) => _softWalletLabel.Content = StringUtils.GetSpacedString(amount);

    public void SetHard(int amount) => _hardWalletLabel.Content = StringUtils.GetSpacedString(amount);

    public void SetExperience(PlayerLevelStatus level)
    {
        SetLevel(level.CurrentLevel);
        _experienceBar.Setup(level.XpRemaining, level.XpToNextLevel, level.XpToNextLevel == 0);
    }

    public void SetExperience(int experience)
    {
        // Without a configuration the label and the bar stay as they are.
        if (PlayerConfig != null)
            SetExperience(PlayerConfig.GetPlayerLevel(experience));
    }

    public void SetLevel(int level) => _playerLevel.Content = $"LEVEL {level}";

    public void SetTopPanelVisible(bool visible) => _topPanel.ActiveSelf = visible;

    /// <summary>Counts from the value before a change to the one after it.</summary>
    public void AnimateDiff(TopBarDiff diff) => StartRoutine(AnimateDiffImpl(diff));

    public void OnSoftCurrencyClick() => PressedSoftCurrencyView?.Invoke();

    public void OnHardCurrencyClick() => PressedHardCurrencyView?.Invoke();

    public void OnLevelClick() => PressedLevelView?.Invoke();

    protected override void OnFrame()
    {
        base.OnFrame();
        Pulse(_softIcon, _animateSoft);
        Pulse(_hardIcon, _animateHard);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        // A click that still arrives after this finds no handler to call.
        PressedSoftCurrencyView = PressedHardCurrencyView = PressedLevelView = null;
    }

    private IEnumerator AnimateDiffImpl(TopBarDiff diff)
    {
        // The diff carries the value after the change: a total of 120 with a difference of 20
        // counts from 100 to 120.
        var (before, after) = (diff.TotalValue - diff.DiffAmount, diff.TotalValue);
        switch (diff.DiffType)
        {
            case TopBarDiffType.Soft:
                // Only a gain makes the icon pulse; spending counts down with the icon at rest.
                _animateSoft = diff.DiffAmount >= 0;
                yield return Count(before, after, SetSoft);
                _animateSoft = false;
                break;
            case TopBarDiffType.Hard:
                _animateHard = diff.DiffAmount >= 0;
                yield return Count(before, after, SetHard);
                _animateHard = false;
                break;
            case TopBarDiffType.Experience:
                // What is lost is not counted: levels only rise.
                yield return Count(Math.Min(before, after), after, SetExperience);
                if (PlayerConfig == null)
                    break;
                // Levels are compared from the true values before and after, so a gain across
                // several levels raises the event once, with the first and the last of them.
                var (former, current) = (PlayerConfig.GetPlayerLevel(before).CurrentLevel, PlayerConfig.GetPlayerLevel(after).CurrentLevel);
                if (former < current)
                    PlayerLeveledUp?.Invoke(former, current);
                break;
        }
    }

    /// <summary>Shows about a hundred values on the way. What is gained waits until the first icons have landed.</summary>
    private static IEnumerator Count(int from, int to, Action<int> show)
    {
        if (to >= from)
            yield return FlightTime;
        var distance = Math.Abs(to - from);
        // At least 1, or small changes would never advance the loop. A distance of 250 gives steps
        // of 2, so 124 values come before the last.
        var step = Math.Max(1, distance / 100);
        for (var gone = step; gone < distance; gone += step)
        {
            show(from + Math.Sign(to - from) * gone);
            // Spreads the steps over about a second: for 250 in steps of 2, each waits 1/125 of a
            // second.
            yield return CountTime / (distance / step);
        }
        // Shown outside the loop, so the count ends exactly on the target even if the steps don't
        // divide the distance, or if there is no distance at all.
        show(to);
    }

    private void Pulse(Image icon, bool active)
    {
        // Runs from 0 to 1 about twice a second. The scale goes from 1 up to 1.5 at the middle of
        // the beat and back, and an inactive icon is reset to 1 on each frame.
        var beat = (float)(Host.Time * PulsesPerSecond % 1);
        icon.Object.LocalScale = new Vector3(new Vector2(active ? 1.5f - Math.Abs(beat - 0.5f) : 1), 1);
    }

    private static Vector3 CentreOf(Element part) => new(part.Rectangle.Bounds.Centre, 0);
}
