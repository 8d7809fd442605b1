using System.Collections;
using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.App;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Cards;

/// <summary>Celebrates a new level. All values that have grown count up before the player can continue.</summary>
public abstract class LevelCountView : PrizeView
{
    private const float Tick = 0.015f;
    private const int Ticks = 100;
    private const float PunchTime = 0.5f;

    [Authored]
    private Text _currentLevelText = null!;

    [Authored]
    private SceneObject _tapContinue = null!;

    protected override bool CanClose => _tapContinue.ActiveSelf;

    /// <param name="delay">The seconds until the new level replaces the old one.</param>
    protected void CountUp(int level, float delay, params Stat[] stats)
    {
        _tapContinue.ActiveSelf = false;
        StartRoutine(Count(level, delay, stats));
    }

    /// <summary>Called when the new level appears.</summary>
    protected virtual void OnNewLevel()
    {
    }

    private IEnumerator Count(int level, float delay, Stat[] stats)
    {
        _currentLevelText.Content = $"{level - 1}";
        Show(0);
        yield return delay;
        _currentLevelText.Content = $"{level}";
        _currentLevelText.Object.PunchScale(new Vector3(0.5f), PunchTime, swings: 3);
        OnNewLevel();
        var gain = stats.Select(static stat => stat.To - stat.From).DefaultIfEmpty().Max();
        var step = (gain + Ticks - 1) / Ticks;
        var (startTime, counted) = (Host.Time, 0);
        while (counted < gain)
        {
            SceneAudio.Instance.PlayStatChangeSound();
            yield return Tick;
            // Frame-rate independent: a slow frame counts for several ticks.
            counted = step * (int)((Host.Time - startTime) / Tick);
            Show(counted);
        }
        yield return Tick;
        _tapContinue.ActiveSelf = true;

        void Show(int counted)
        {
            foreach (var (label, from, to) in stats)
            {
                var now = Math.Min(from + counted, to);
                label.Markup = StringUtils.GetSpacedString(now) + (now < to ? $" <color=#8BEE3A>+ {StringUtils.GetSpacedString(to - now)}</color>" : "");
            }
        }
    }

    /// <summary>A number that grows with the level.</summary>
    protected readonly record struct Stat(Text Label, int From, int To);
}
