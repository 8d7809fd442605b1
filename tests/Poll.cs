using System.Diagnostics;

namespace Engine.Tests;

/// <summary>Waits for what other threads and real servers do, however busy the machine is.</summary>
internal static class Poll
{
    // Only ends what would last for ever.
    private static readonly TimeSpan MaxWait = TimeSpan.FromMinutes(1);

    /// <param name="betweenPolls">What happens between two looks at the condition, such as a frame of a game.</param>
    public static void Until(Func<bool> condition, Action? betweenPolls = null, string message = "It never came.")
    {
        var (watch, spinner) = (Stopwatch.StartNew(), new SpinWait());
        while (!condition())
        {
            Assert.True(watch.Elapsed < MaxWait, message);
            betweenPolls?.Invoke();
            // Whoever is waited for needs the processor, too.
            spinner.SpinOnce();
        }
    }
}
