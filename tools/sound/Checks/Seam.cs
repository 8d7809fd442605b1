using Taloran.Sound.Dsp;

namespace Taloran.Sound.Checks;

/// <summary>Measures whether listeners could notice where a loop starts again.</summary>
internal static class Seam
{
    /// <summary>
    /// Corner is the bend of the wave at the seam, divided by the sharpest bend nearby. Change is the fraction of other phrases whose
    /// start changes the spectrum less than the seam.
    /// </summary>
    public static (double Corner, double Change) Measure(float[][] sound, int phrases)
    {
        var around = Signal.Samples(0.5);
        double corner = 0, sharpest = 0;
        foreach (var channel in sound)
        {
            float[] joined = [.. channel[^around..], .. channel[..around]];
            for (var i = 1; i < joined.Length - 1; i++)
            {
                var bend = Math.Abs(joined[i - 1] - 2 * joined[i] + joined[i + 1]);
                if (i == around || i == around - 1)
                    corner = Math.Max(corner, bend);
                else
                    sharpest = Math.Max(sharpest, bend);
            }
        }
        var length = sound[0].Length;
        float[] twice = [.. sound[0], .. sound[0][..around]];
        var seam = SpectrumChange(twice, length);
        var others = Enumerable.Range(1, phrases - 1).Select(phrase => SpectrumChange(twice, (int)((long)length * phrase / phrases))).ToList();
        return (corner / sharpest, others.Count(change => change < seam) / (double)others.Count);
    }

    private static double SpectrumChange(float[] sound, int at)
    {
        const int size = 2048;
        double[] before = Spectrum.At(sound, at - size / 2, size), after = Spectrum.At(sound, at + size / 2, size);
        return before.Zip(after, (a, b) => Math.Abs(10 * Math.Log10((b + 1e-9) / (a + 1e-9)))).Average();
    }
}
