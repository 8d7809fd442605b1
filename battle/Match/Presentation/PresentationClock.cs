using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Presentation;

/// <summary>
/// A jitter buffer: the clock of the presentation runs some ticks behind the battle so that everything it shows has already
/// arrived. It runs faster when it falls further behind and waits while there is nothing new.
/// </summary>
public sealed class PresentationClock : Clock
{
    private const int MinDelay = 3;
    private const int MinTimeScale = 1;
    private const int MaxTimeScale = 3;

    /// <summary>Estimates up to which tick the battle can be shown.</summary>
    public interface IEstimator
    {
        /// <summary>Returns the newest tick to show.</summary>
        /// <param name="minDelay">The minimum number of ticks by which the presentation runs behind.</param>
        /// <param name="tickSize">The length of a tick in seconds.</param>
        int EstimateTick(int minDelay, float tickSize);
    }

    /// <summary>Determines how far the clock may advance. The clock stands still while this is null.</summary>
    public IEstimator? Estimator { get; set; }

    protected override bool Move()
    {
        var target = Estimator?.EstimateTick(MinDelay, TickSize) ?? 0;
        if (Tick >= target)
        {
            ChangeTimescale(0);
            return false;
        }
        ChangeTimescale(Tick < target - 1 ? MaxTimeScale : MinTimeScale);
        Tick++;
        return true;
    }

    protected override void Stay()
    {
    }
}

/// <summary>Follows a battle in the same process and catches up with it when it is paused or ends.</summary>
public sealed class LocalEstimator(ITimeline timeline) : PresentationClock.IEstimator
{
    public int EstimateTick(int minDelay, float tickSize) => timeline.Running ? timeline.Tick - minDelay : timeline.Tick;
}
