using Engine.Desktop;

namespace Engine.Tests;

public sealed class FrameLimiterTests
{
    [Theory]
    [InlineData(0, 1, 60)]
    [InlineData(50, 1, 60)]
    [InlineData(59, 1, 60)]
    [InlineData(60, 1, 60)]
    [InlineData(75, 1, 75)]
    [InlineData(90, 1, 90)]
    [InlineData(100, 1, 100)]
    [InlineData(119, 2, 60)]
    [InlineData(120, 2, 60)]
    [InlineData(143, 2, 71.5)]
    [InlineData(144, 2, 72)]
    [InlineData(165, 2, 82.5)]
    [InlineData(239, 4, 60)]
    [InlineData(240, 4, 60)]
    [InlineData(360, 6, 60)]
    public void Frame_rate_is_at_least_60_and_divides_the_refresh_rate_evenly(int refreshRate, int refreshesPerFrame, double frameRate) =>
        Assert.Equal((refreshesPerFrame, frameRate), FrameLimiter.ChooseFrameRate(60, refreshRate));
}
