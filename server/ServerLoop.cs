using System.Diagnostics;
using Engine;

namespace Taloran.Server;

/// <summary>Lets the time of hosts without a window pass.</summary>
public static class ServerLoop
{
    private static readonly TimeSpan Frame = TimeSpan.FromSeconds(1 / 30.0);

    /// <summary>Runs a host at the pace of the clock until its program has ended.</summary>
    public static async Task Run(EngineHost host)
    {
        var last = Stopwatch.GetTimestamp();
        while (!host.Application.Ended)
        {
            var left = Frame - Stopwatch.GetElapsedTime(last);
            if (left > TimeSpan.Zero)
                await Task.Delay(left).ConfigureAwait(false);
            var now = Stopwatch.GetTimestamp();
            host.Advance(Stopwatch.GetElapsedTime(last, now).TotalSeconds);
            last = now;
        }
    }
}
