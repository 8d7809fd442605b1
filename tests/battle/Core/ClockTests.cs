/*
 * Drives a TestClock through an engine host and checks when ticks start, wait and halt. The tests
 * advance the host by hand, directly or through AdvanceTicks, and then read Tick, the step
 * counters and the events. Run gives the tick from which counting starts.
 */
using Engine;

namespace Taloran.Battle.Tests.Core;

public sealed class ClockTests
{
    [Theory]
    [InlineData(0.1f, 1, 1)]
    [InlineData(0.05f, 1, 2)]
    [InlineData(0.05f, 3, 1)]
    [InlineData(1f / 60, 1, 6)]
    [InlineData(1f / 60, 3, 2)]
    [InlineData(0.02f, 1, 6)]
    [InlineData(0.01f, 1, 11)]
    public void Each_battle_tick_lasts_a_whole_number_of_engine_steps(float stepLength, int scale, int steps)
    {
        using var host = new EngineHost(new HostSettings { StepLength = stepLength });
        var clock = host.Create("Clock").Add<TestClock>();
        clock.ChangeTimescale(scale);
        clock.Run(5);

        // With a step of 1/60 and scale 1, 120 advances make 20 ticks of six steps, so Tick goes
        // from 5 to 25 and 100 steps stay idle.
        for (var i = 0; i < steps * 20; i++)
            host.Advance(stepLength);

        Assert.Equal(25, clock.Tick);
        Assert.Equal((steps - 1) * 20, clock.IdleSteps);
    }

    [Fact]
    public void Overdue_tick_starts_as_soon_as_the_clock_is_allowed_to_continue()
    {
        using var host = new EngineHost(new HostSettings { StepLength = 0.05f });
        var clock = host.Create("Clock").Add<TestClock>();
        var ticks = new List<int>();
        clock.OnTickStarted += ticks.Add;
        clock.Run(0);
        clock.Limit = 0;
        for (var i = 0; i < 5; i++)
            host.Advance(0.05);
        Assert.Equal(1, clock.TimeStep);

        // Five blocked steps cover more than two ticks of two steps each, yet TimeStep is held at
        // 1. Raising Limit lets the very next step start tick 1.
        clock.Limit = 1;
        host.Advance(0.05);

        Assert.Equal([1], ticks);
        Assert.Equal(0, clock.TimeStep);
    }

    [Fact]
    public void Overlapping_pauses_stop_the_clock_and_raise_OnPause_only_once()
    {
        using var host = new EngineHost(new HostSettings { StepLength = 0.1f });
        var clock = host.Create("Clock").Add<TestClock>();
        var log = new List<string>();
        clock.OnPause += () => log.Add("pause");
        clock.OnResume += () => log.Add("resume");

        clock.Run(0);
        clock.Pause();
        clock.Pause();
        clock.AdvanceTicks(3);
        clock.Resume();
        clock.Resume();
        // Stop halts the clock without a second pause event, and Resume starts it again, so only
        // the last two steps count.
        clock.Stop();
        clock.AdvanceTicks(3);
        clock.Resume();
        clock.AdvanceTicks(2);

        Assert.Equal(["pause", "resume", "resume"], log);
        Assert.Equal(2, clock.Tick);

        clock.Held = true;
        clock.Pause();
        clock.Resume();
        clock.AdvanceTicks(3);
        // Held and Pause overlap here, so neither Resume nor clearing Held restarts the clock
        // while the other is in force.
        clock.Pause();
        clock.Held = false;
        clock.AdvanceTicks(3);
        clock.Resume();

        Assert.Equal(["pause", "resume", "resume", "pause", "resume"], log);
        Assert.Equal(2, clock.Tick);
    }
}
