using Taloran.Sound.Dsp;

namespace Taloran.Sound.Checks;

/// <summary>Judges what was heard of the game, as OpenAL writes it into a file with two channels.</summary>
internal static class Recording
{
    // Half a millisecond: what is this short and stands alone is no sound of ours.
    private const int BlockSize = 24;
    private const double Floor = 3e-4, MinContrast = 15;

    /// <summary>The seconds at which something clicks: high tones rise out of near silence and are gone at once.</summary>
    public static List<double> FindClicks(float[][] sound)
    {
        var levels = new double[sound[0].Length / BlockSize];
        foreach (var channel in sound)
            for (var i = 3; i < levels.Length * BlockSize; i++)
            {
                // The third difference leaves little but the highest tones.
                var edge = channel[i] - channel[i - 3] + 3 * (channel[i - 2] - channel[i - 1]);
                levels[i / BlockSize] += edge * edge / BlockSize / 64;
            }
        var clicks = new List<double>();
        for (var i = 4; i < levels.Length - 6; i++)
        {
            var around = Math.Max(levels[(i - 4)..(i - 1)].Max(), levels[(i + 2)..(i + 6)].Max());
            if (levels[i] > Floor && levels[i] >= levels[i - 1] && levels[i] > levels[i + 1] && 10 * Math.Log10(levels[i] / (around + Floor / 10000)) > MinContrast)
                clicks.Add((double)i * BlockSize / Signal.Rate);
        }
        return clicks;
    }

    /// <summary>How many samples lie above full scale, or stay at it, as they do where whole numbers end.</summary>
    public static int CountClipped(float[][] sound) =>
        sound.Sum(static channel => channel.Where((sample, i) => Math.Abs(sample) > 1 || i > 0 && Math.Abs(sample) > 0.9999 && sample == channel[i - 1]).Count());
}
