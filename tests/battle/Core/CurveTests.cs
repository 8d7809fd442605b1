/*
 * Pins down how Curve stores values by tick and answers Get for ticks before, between and after
 * the stored ones. Set adds or replaces a change and returns whether it did. Get then reads the
 * history, blending towards the next value only if the curve has an interpolator.
 */
using System.Numerics;
using Taloran.Shared.Game.Core;

namespace Taloran.Battle.Tests.Core;

public sealed class CurveTests
{
    [Theory]
    [InlineData(9, 0.5f, 1)]
    [InlineData(10, 0.5f, 1)]
    [InlineData(11, 0, 1)]
    [InlineData(11, 0.5f, 2)]
    [InlineData(11, 7, 3)]
    [InlineData(12, 0.5f, 3)]
    [InlineData(40, 0.5f, 3)]
    public void Value_history_interpolates_only_in_the_last_tick_before_a_change(int tick, float time, float expected)
    {
        // With 1 at tick 10 and 3 at tick 12, tick 11 at time 0.5 gives 1 + 2 * 0.5 = 2, and time
        // 7 is capped at the later value 3.
        var blended = new Curve<float>(FloatInterpolator.Instance);
        var stepped = new Curve<float>();
        Assert.True(blended.Set(10, 1) && blended.Set(12, 3));
        Assert.True(stepped.Set(10, 1) && stepped.Set(12, 3));

        Assert.Equal(expected, blended.Get(tick, time));
        Assert.Equal(tick < 12 ? 1 : 3, stepped.Get(tick, time));
    }

    [Fact]
    public void Value_history_ignores_repeated_values_and_values_from_earlier_ticks()
    {
        var curve = new Curve<Vector3>();
        Assert.True(curve.Set(3, Vector3.Zero));
        Assert.False(curve.Set(4, Vector3.Zero));
        // A difference of 0.000001 still counts as a change, so there is no tolerance that
        // swallows it.
        Assert.True(curve.Set(5, new Vector3(0, 0, 0.000001f)));
        Assert.False(curve.Set(4, Vector3.One));
        // Setting the latest tick again replaces its value, which leaves two entries, for ticks 3
        // and 5.
        Assert.True(curve.Set(5, Vector3.One));

        Assert.Equal(2, curve.Size);
        Assert.Equal(Vector3.One, curve.Get(5, 0));
    }

    [Fact]
    public void Value_history_keeps_only_the_latest_100_changes()
    {
        var curve = new Curve<int>();
        for (var tick = 1; tick <= 1000; tick++)
        {
            curve.Set(tick, tick * 2);
            var oldest = Math.Max(1, tick - Curve<int>.MaxTicks + 1);
            Assert.Equal(oldest, curve.OldestTick);
            Assert.Equal(oldest * 2, curve.Get(oldest - 1, 0));
            // The integer division comes first: for ticks 1 to 4 the middle is 5 / 2 = 2 and the
            // expected value 4.
            Assert.Equal((oldest + tick) / 2 * 2, curve.Get((oldest + tick) / 2, 0));
        }
        Assert.Equal(Curve<int>.MaxTicks, curve.Size);
    }
}
