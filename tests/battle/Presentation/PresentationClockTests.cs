/*
 * Runs a PresentationClock from tick 95 with an estimate fixed at 99, and records each started
 * tick with the time scale at that moment.
 */
using Engine;
using Taloran.Shared.Game.Presentation;

namespace Taloran.Battle.Tests.Presentation;

public sealed class PresentationClockTests
{
    [Fact]
    public void Presentation_clock_catches_up_at_triple_speed_then_waits_for_new_ticks()
    {
        using var host = new EngineHost();
        var clock = host.Create("Clock").Add<PresentationClock>();
        var shown = new List<(int Tick, int Scale)>();
        clock.OnTickStarted += tick => shown.Add((tick, clock.TimeScale));
        clock.Estimator = new Arrived(99);
        clock.Run(95);

        host.Advance(1);

        // The scale is already 1 when tick 99 starts, because nothing is left to catch up.
        Assert.Equal([(96, 3), (97, 3), (98, 3), (99, 1)], shown);
        Assert.Equal(0, clock.TimeScale);
    }

    private sealed class Arrived(int tick) : PresentationClock.IEstimator
    {
        public int EstimateTick(int minDelay, float tickSize) => tick;
    }
}
