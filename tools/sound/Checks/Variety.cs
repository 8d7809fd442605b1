using Taloran.Sound.Dsp;

namespace Taloran.Sound.Checks;

/// <summary>Measures how much a piece of music repeats itself.</summary>
internal static class Variety
{
    private const int Frames = 64, Lowest = 45, Highest = 93, Size = 8192;

    /// <summary>Returns how similar the two most similar phrases are. 1 means that one is a copy of the other.</summary>
    public static double FindHighestSimilarity(float[][] sound, int phrases)
    {
        var fingerprints = Enumerable.Range(0, phrases).Select(phrase => ComputeFingerprint(sound[0], phrase, phrases)).ToArray();
        return fingerprints.SelectMany((fingerprint, i) => fingerprints.Skip(i + 1).Select(other => Similarity(fingerprint, other))).Max();
    }

    /// <summary>
    /// Returns the level of each semitone over the phrase. The average is subtracted so that only changes count.
    /// </summary>
    private static double[] ComputeFingerprint(float[] sound, int phrase, int phrases)
    {
        var fingerprint = new double[Frames * (Highest - Lowest)];
        for (var frame = 0; frame < Frames; frame++)
        {
            var spectrum = Spectrum.At(sound, (int)((phrase + (frame + 0.5) / Frames) * sound.Length / phrases), Size);
            for (var note = Lowest; note < Highest; note++)
            {
                int from = (int)(Signal.Frequency(note - 0.5) * Size / Signal.Rate), to = (int)(Signal.Frequency(note + 0.5) * Size / Signal.Rate);
                fingerprint[frame * (Highest - Lowest) + note - Lowest] = Math.Max(-60, 10 * Math.Log10(spectrum[from..(to + 1)].Max() + 1e-12));
            }
        }
        for (var note = 0; note < Highest - Lowest; note++)
        {
            var mean = Enumerable.Range(0, Frames).Average(frame => fingerprint[frame * (Highest - Lowest) + note]);
            for (var frame = 0; frame < Frames; frame++)
                fingerprint[frame * (Highest - Lowest) + note] -= mean;
        }
        return fingerprint;
    }

    private static double Similarity(double[] a, double[] b) =>
        a.Zip(b, (x, y) => x * y).Sum() / Math.Sqrt(a.Sum(x => x * x) * b.Sum(y => y * y));
}
