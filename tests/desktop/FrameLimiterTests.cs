using Engine.Desktop;

namespace Engine.Tests;

public sealed class FrameLimiterTests
{
    [Theory]
    [InlineData(0, 1, 60)]
    [InlineData(59, 1, 60)]
    [InlineData(75, 1, 75)]
    [InlineData(120, 2, 60)]
    [InlineData(144, 2, 72)]
    [InlineData(240, 4, 60)]
    public void Every_display_shows_all_pictures_equally_often(int refreshRate, int repeats, double pace) =>
        Assert.Equal((repeats, pace), FrameLimiter.FindPace(60, refreshRate));
}
