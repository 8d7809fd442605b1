/*
 * Parses, blends and converts opaque colours; opacity is only added in ToColor, when a colour is
 * handed to Skia.
 */
using System.Globalization;
using SkiaSharp;

namespace Taloran.Art.Interface.Drawing;

/// <summary>A colour of the interface, written as "#RRGGBB".</summary>
public readonly record struct Tone(byte Red, byte Green, byte Blue)
{
    public static implicit operator Tone(string hex)
    {
        if (hex.Length != 7 || !uint.TryParse(hex.AsSpan(1), NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var value))
            throw new ArgumentException($"'{hex}' is not a colour; write it like #7FE05A.");
        // Each cast keeps the lowest eight bits: for #2E7BD6, shifting by 8 gives 2E7B, and 7B
        // remains.
        return new Tone((byte)(value >> 16), (byte)(value >> 8), (byte)value);
    }

    public Tone Mix(Tone other, float share) =>
        new(Blend(Red, other.Red, share), Blend(Green, other.Green, share), Blend(Blue, other.Blue, share));

    public SKColor ToColor(float opacity = 1) => new(Red, Green, Blue, (byte)MathF.Round(255 * opacity));

    /// <summary>
    /// The share must lie between 0 and 1 for the result to fit a byte.
    /// </summary>
    private static byte Blend(byte from, byte to, float share) => (byte)MathF.Round(from + (to - from) * share);
}
