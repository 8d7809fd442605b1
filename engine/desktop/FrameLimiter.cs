using System.Diagnostics;

namespace Engine.Desktop;

/// <summary>Frame pacing: lets pictures follow each other evenly and not much faster than they are wanted, and the processor rest in between.</summary>
internal sealed class FrameLimiter
{
    private const double MinimisedRate = 5;

    // The display keeps time better than any sleep: this only stops what would run far ahead of it.
    private const double Slack = 0.8;

    private long _last = Stopwatch.GetTimestamp();
    private int _refreshesPerFrame;

    /// <param name="rate">How many pictures a second are wanted.</param>
    /// <param name="refreshRate">How many the display shows, or 0 when it does not tell.</param>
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

    /// <summary>Call it when the graphics device was set up anew, which tells the driver to show each picture once.</summary>
    public void Reset() => _refreshesPerFrame = 0;

    /// <summary>How often a display shows each picture, and how many of them a second. If some were shown more often than others, all would seem to stumble.</summary>
    internal static (int Repeats, double Pace) ChooseFrameRate(int rate, int refreshRate)
    {
        // Displays report whole numbers, cut off: one of 119.88 Hz calls itself 119.
        var refreshesPerFrame = Math.Max((refreshRate + 1) / rate, 1);
        return (refreshesPerFrame, Math.Max((double)refreshRate / refreshesPerFrame, rate));
    }
}
