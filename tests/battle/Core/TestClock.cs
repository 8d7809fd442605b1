using Taloran.Shared.Game.Core;

namespace Taloran.Battle.Tests.Core;

/// <summary>A clock that starts each tick as soon as possible, up to a limit.</summary>
internal sealed class TestClock : Clock
{
    public int Limit { get; set; } = int.MaxValue;

    public int IdleSteps { get; private set; }

    /// <summary>Advances the host by a number of ticks. The host's steps must be as long as a tick.</summary>
    public void AdvanceTicks(int ticks)
    {
        for (var i = 0; i < ticks; i++)
            Host.Advance(TickSize);
    }

    public new bool ChangeTimescale(int scale) => base.ChangeTimescale(scale);

    protected override bool Move()
    {
        if (Tick >= Limit)
            return false;
        Tick++;
        return true;
    }

    protected override void Stay() => IdleSteps++;
}
