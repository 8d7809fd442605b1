/*
 * Keeps the coin, gem and experience displays in step with the player's values and animates
 * changes to them. Each of the three values has a Counter that stores the true total and the part
 * of it not yet counted, and passes the difference to a callback that updates the screen. The Set
 * methods change the total directly, while AnimateDiff starts a tween that works off the uncounted
 * part. Experience takes one more step, because PlayerConfig must turn it into a level before it
 * can be shown. OnFrame reads the counters to pulse the coin and gem icons while gains are
 * pending.
 */
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.App;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Home;

/// <summary>Shows the player's coins, gems and level. Counts up or down after every change.</summary>
public sealed class TopBarView : View
{
    /// <summary>
    /// Duration of a count, whatever its amount, so larger changes run through the numbers faster.
    /// </summary>
    private const float CountTime = 1;
    /// <summary>
    /// Delay before a gain is counted. Losses skip it.
    /// </summary>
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

    private readonly Counter _soft;
    private readonly Counter _hard;
    private readonly Counter _experience;

    public TopBarView()
    {
        // The lambdas read the label fields when they run, not here, so the counters can be
        // created before the labels are assigned.
        _soft = new Counter(this, amount => _softWalletLabel.Content = StringUtils.GetSpacedString(amount));
        _hard = new Counter(this, amount => _hardWalletLabel.Content = StringUtils.GetSpacedString(amount));
        _experience = new Counter(this, ShowExperience);
    }

    public event Action? PressedSoftCurrencyView;

    public event Action? PressedHardCurrencyView;

    public event Action? PressedLevelView;

    /// <summary>Raised when the bar has counted up to a new level, with the old and the new level.</summary>
    public event Action<int, int>? PlayerLeveledUp;

    /// <summary>Converts experience to levels.</summary>
    public PlayerConfig? PlayerConfig { get; set; }

    /// <summary>Where flying coins land.</summary>
    public Vector3 SoftCurrencyPosition => GetCentre(_softIcon);

    public Vector3 HardCurrencyPosition => GetCentre(_hardIcon);

    public Vector3 ExperiencePosition => GetCentre(_experienceBar);

    public void SetSoft(int amount) => _soft.Total = amount;

    public void SetHard(int amount) => _hard.Total = amount;

    /// <summary>
    /// Writes the level and bar directly without touching the experience counter, whose next update
    /// overwrites what is set here.
    /// </summary>
    public void SetExperience(PlayerLevelStatus level)
    {
        SetLevel(level.CurrentLevel);
        _experienceBar.Setup(level.XpRemaining, level.XpToNextLevel, level.XpToNextLevel == 0);
    }

    /// <summary>
    /// Goes through the counter, so the result appears only if PlayerConfig is set. Set that first.
    /// </summary>
    public void SetExperience(int experience) => _experience.Total = experience;

    public void SetLevel(int level) => _playerLevel.Content = $"LEVEL {level}";

    public void SetTopPanelVisible(bool visible) => _topPanel.ActiveSelf = visible;

    /// <summary>Counts up or down after a change of coins, gems or experience.</summary>
    public void AnimateDiff(TopBarDiff diff)
    {
        // Score and the card types match no case, so such a change leaves the bar as it is.
        switch (diff.DiffType)
        {
            case TopBarDiffType.Soft:
                _soft.Count(diff);
                break;
            case TopBarDiffType.Hard:
                _hard.Count(diff);
                break;
            case TopBarDiffType.Experience:
                // The level-up check waits for the end of the count, so the event comes after the
                // bar has reached the new value.
                _experience.Count(diff, () => ReportLevelUp(diff));
                break;
        }
    }

    public void OnSoftCurrencyClick() => PressedSoftCurrencyView?.Invoke();

    public void OnHardCurrencyClick() => PressedHardCurrencyView?.Invoke();

    public void OnLevelClick() => PressedLevelView?.Invoke();

    protected override void OnFrame()
    {
        base.OnFrame();
        // Runs on idle frames too, because that is what returns an icon to normal size after the
        // last gain.
        Pulse(_softIcon, _soft.IsGrowing);
        Pulse(_hardIcon, _hard.IsGrowing);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        PressedSoftCurrencyView = PressedHardCurrencyView = PressedLevelView = null;
    }

    private void ReportLevelUp(TopBarDiff diff)
    {
        if (PlayerConfig == null)
            return;
        // Recovers the experience before the change: a total of 120 after a gain of 30 compares
        // the levels at 90 and 120. Several levels gained at once raise one event.
        var previous = PlayerConfig.GetPlayerLevel(diff.TotalValue - diff.DiffAmount).CurrentLevel;
        var current = PlayerConfig.GetPlayerLevel(diff.TotalValue).CurrentLevel;
        if (previous < current)
            PlayerLeveledUp?.Invoke(previous, current);
    }

    private void ShowExperience(int experience)
    {
        if (PlayerConfig != null)
            SetExperience(PlayerConfig.GetPlayerLevel(experience));
    }

    private void Pulse(Image icon, bool active)
    {
        // The beat runs from 0 up to 1 and repeats. The scale is 1 at beat 0, 1.5 at 0.5 and back
        // near 1 at the end, so the pulse has no jump.
        var beat = (float)(Host.Time * PulsesPerSecond % 1);
        icon.Object.LocalScale = new Vector3(new Vector2(active ? 1.5f - Math.Abs(beat - 0.5f) : 1), 1);
    }

    private static Vector3 GetCentre(Element part) => new(part.Rectangle.Bounds.Centre, 0);

    /// <summary>Shows a number that counts up or down after a change. Several changes can be counted at the same time.</summary>
    private sealed class Counter(Component owner, Action<int> show)
    {
        private int _total;
        /// <summary>
        /// Sum of what the running counts still have to show; negative when losses outweigh gains.
        /// The displayed number is _total minus this.
        /// </summary>
        private int _uncounted;
        /// <summary>
        /// Number of gains whose count has not finished, including the delay before it starts.
        /// </summary>
        private int _gains;

        public int Total
        {
            set
            {
                // Does not stop running counts. Their remaining amounts are still subtracted from
                // the new total.
                _total = value;
                Show();
            }
        }

        /// <summary>Whether a gain is still being counted.</summary>
        public bool IsGrowing => _gains > 0;

        /// <summary>Counts up or down to the value after a change. Counting up starts when the first icons are about to arrive.</summary>
        public void Count(TopBarDiff diff, Action? completed = null)
        {
            // A change of 0 is treated as a gain. The variable previous holds what this count has
            // left, starting with the whole change.
            var (previous, gains) = (diff.DiffAmount, diff.DiffAmount >= 0 ? 1 : 0);
            _uncounted += previous;
            _gains += gains;
            // Must follow the increase of _uncounted, because the setter displays at once. With a
            // gain of 50 to 150 it shows 150 - 50 = 100, the old value; in the other order 150
            // would flash up first.
            Total = diff.TotalValue;
            // Runs the remainder from the full change down to 0. For the gain of 50, halfway
            // leaves 25 and shows 125. The cast drops fractions, so whole numbers are shown.
            owner.Host.Tweens
                .Change(owner, static _ => 0, (_, remaining) => CountTo(remaining), (_, fraction) => (int)(diff.DiffAmount * (1 - fraction)), CountTime)
                .After(gains * FlightTime)
                .With(Ease.Linear)
                .Then(() =>
                {
                    _gains -= gains;
                    completed?.Invoke();
                });

            void CountTo(int remaining)
            {
                // Applies only the step since the last call, because overlapping counts share
                // _uncounted. Assigning the remainder would erase the others' parts.
                _uncounted += remaining - previous;
                previous = remaining;
                Show();
            }
        }

        private void Show() => show(_total - _uncounted);
    }
}
