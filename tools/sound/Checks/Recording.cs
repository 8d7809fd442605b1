using Taloran.Sound.Dsp;

namespace Taloran.Sound.Checks;

/// <summary>Checks a stereo recording of the game, as OpenAL writes it.</summary>
internal static class Recording
{
    // The length of a block in samples. This is about half a millisecond, which is shorter than any sound of the game.
    private const int BlockSize = 24;
    private const double Floor = 3e-4, MinContrast = 15;

    /// <summary>
    /// Returns the times of clicks in seconds. A click is a burst of high frequencies that lasts about a millisecond. It is much
    /// louder than the high frequencies before and after it.
    /// </summary>
    public static List<double> FindClicks(float[][] sound)
    {
        var levels = new double[sound[0].Length / BlockSize];
        foreach (var channel in sound)
            for (var i = 3; i < levels.Length * BlockSize; i++)
            {
                // The third difference removes almost everything except the highest frequencies.
                var edge = channel[i] - channel[i - 3] + 3 * (channel[i - 2] - channel[i - 1]);
                levels[i / BlockSize] += edge * edge / BlockSize / 64;
            }
        var clicks = new List<double>();
        for (var i = 4; i < levels.Length - 6; i++)
        {
            var around = Math.Max(levels[(i - 4)..(i - 1)].Max(), levels[(i + 2)..(i + 6)].Max());
            var isPeak = levels[i] > Floor && levels[i] >= levels[i - 1] && levels[i] > levels[i + 1];
            if (isPeak && 10 * Math.Log10(levels[i] / (around + Floor / 10000)) > MinContrast)
                clicks.Add((double)i * BlockSize / Signal.Rate);
        }
        return clicks;
    }

    /// <summary>Counts clipped samples: those above full scale, and those that stay at full scale.</summary>
    public static int CountClipped(float[][] sound) =>
        sound.Sum(static channel => channel.Where((sample, i) =>
            Math.Abs(sample) > 1 || i > 0 && Math.Abs(sample) > 0.9999 && sample == channel[i - 1]).Count());
}
