using System.Diagnostics;

namespace Engine.Tests;

/// <summary>Waits for other threads and real servers, even on a busy computer.</summary>
internal static class Poll
{
    // Only ends waits that would otherwise last forever.
    private static readonly TimeSpan MaxWait = TimeSpan.FromMinutes(1);

    /// <param name="betweenPolls">Runs between two checks of the condition, for example to advance a game by one frame.</param>
    public static void Until(Func<bool> condition, Action? betweenPolls = null, string message = "The condition did not become true in time.")
    {
        var (watch, spinner) = (Stopwatch.StartNew(), new SpinWait());
        while (!condition())
        {
            Assert.True(watch.Elapsed < MaxWait, message);
            betweenPolls?.Invoke();
            // The awaited code needs the processor too.
            spinner.SpinOnce();
        }
    }
}
