using System.Diagnostics;

namespace Engine.Desktop;

/// <summary>Frame rate limiter: lets pictures follow each other no faster than they are wanted, and the processor rest in between.</summary>
internal sealed class FrameLimiter
{
    private const double MinimisedRate = 5;

    // The display keeps time better than any sleep: this only stops what would run far ahead of it.
    private const double Slack = 0.8;

    private long _last = Stopwatch.GetTimestamp();

    public void Wait(int rate, bool minimised)
    {
        var length = minimised ? 1 / MinimisedRate : Slack / rate;
        if (length - Stopwatch.GetElapsedTime(_last).TotalSeconds is > 0 and var rest)
            Thread.Sleep(TimeSpan.FromSeconds(rest));
        _last = Stopwatch.GetTimestamp();
    }
}
