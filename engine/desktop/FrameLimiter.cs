using System.Diagnostics;

namespace Engine.Desktop;

/// <summary>Frame pacing: shows frames at regular intervals and lets the processor rest in between.</summary>
internal sealed class FrameLimiter
{
    private const double MinimisedRate = 5;

    // The fraction of a frame after which sleeping stops. The rest is spent waiting for the display, whose timing is more precise.
    private const double Slack = 0.8;

    private long _last = Stopwatch.GetTimestamp();
    private int _refreshesPerFrame;

    /// <param name="rate">The requested number of frames per second.</param>
    /// <param name="refreshRate">The refresh rate of the display, or 0 if it is unknown.</param>
    public void Wait(int rate, int refreshRate, bool minimised)
    {
        var (refreshesPerFrame, frameRate) = ChooseFrameRate(rate, refreshRate);
        if (refreshesPerFrame != _refreshesPerFrame)
            _ = Sdl.SetSwapInterval(_refreshesPerFrame = refreshesPerFrame);
        var length = minimised ? 1 / MinimisedRate : Slack / frameRate;
        if (length - Stopwatch.GetElapsedTime(_last).TotalSeconds is > 0 and var rest)
            Thread.Sleep(TimeSpan.FromSeconds(rest));
        _last = Stopwatch.GetTimestamp();
    }

    /// <summary>Makes <see cref="Wait"/> set the swap interval again, because a reset of the graphics device changes it.</summary>
    public void Reset() => _refreshesPerFrame = 0;

    /// <summary>
    /// Returns how many refreshes each frame is shown for, and the frame rate to aim for. The number is the same for all frames because
    /// movement would otherwise look uneven.
    /// </summary>
    internal static (int RefreshesPerFrame, double FrameRate) ChooseFrameRate(int rate, int refreshRate)
    {
        // Displays report their refresh rate without decimals: 119.88 Hz is reported as 119.
        var refreshesPerFrame = Math.Max((refreshRate + 1) / rate, 1);
        return (refreshesPerFrame, Math.Max((double)refreshRate / refreshesPerFrame, rate));
    }
}
