using System.Numerics;

namespace Taloran.Sound.Dsp;

/// <summary>Fast Fourier transform: measures how strong each frequency is in a short piece of sound.</summary>
internal static class Spectrum
{
    /// <summary>
    /// Analyses a piece of the given size around a sample. Returns the power of size / 2 frequency bands, each of which
    /// is <see cref="Signal.Rate"/> / size wide. The sound is silent beyond its ends.
    /// </summary>
    public static double[] At(ReadOnlySpan<float> sound, int middle, int size)
    {
        var values = new Complex[size];
        for (var i = 0; i < size; i++)
        {
            var at = middle - size / 2 + i;
            if (at >= 0 && at < sound.Length)
                values[i] = sound[at] * (0.5 - 0.5 * Math.Cos(2 * Math.PI * i / size));
        }
        Transform(values);
        return [.. values.Take(size / 2).Select(value => (value.Real * value.Real + value.Imaginary * value.Imaginary) * 8 / 3 * 2 / ((double)size * size))];
    }

    private static void Transform(Complex[] values)
    {
        for (int i = 1, j = 0; i < values.Length; i++)
        {
            var bit = values.Length / 2;
            for (; (j & bit) != 0; bit /= 2)
                j ^= bit;
            j ^= bit;
            if (i < j)
                (values[i], values[j]) = (values[j], values[i]);
        }
        for (var span = 2; span <= values.Length; span *= 2)
        {
            var turn = Complex.FromPolarCoordinates(1, -2 * Math.PI / span);
            for (var start = 0; start < values.Length; start += span)
            {
                var twist = Complex.One;
                for (var i = start; i < start + span / 2; i++, twist *= turn)
                {
                    var odd = values[i + span / 2] * twist;
                    values[i + span / 2] = values[i] - odd;
                    values[i] += odd;
                }
            }
        }
    }
}
