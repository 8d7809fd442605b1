using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Presentation;

/// <summary>
/// A jitter buffer: the clock by which a battle is shown runs some ticks behind the battle itself, so that all it
/// shows has arrived. It runs faster when it falls further behind, and waits when there is nothing new.
/// </summary>
public sealed class PresentationClock : Clock
{
    private const int MinDelay = 3;
    private const int MinTimeScale = 1;
    private const int MaxTimeScale = 3;

    /// <summary>Tells how far the battle may be shown.</summary>
    public interface IEstimator
    {
        /// <summary>The newest tick to show.</summary>
        /// <param name="minDelay">The ticks by which the presentation trails at least.</param>
        /// <param name="tickSize">The length of a tick in seconds.</param>
        int EstimateTick(int minDelay, float tickSize);
    }

    /// <summary>What the clock follows; it stands still until this is set.</summary>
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

/// <summary>Follows a battle in the same process, and catches up with it when it pauses or ends.</summary>
public sealed class LocalEstimator(ITimeline timeline) : PresentationClock.IEstimator
{
    public int EstimateTick(int minDelay, float tickSize) => timeline.Running ? timeline.Tick - minDelay : timeline.Tick;
}
