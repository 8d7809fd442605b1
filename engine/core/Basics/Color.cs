using System.Globalization;

namespace Engine;

/// <summary>A colour with opacity. Each component is between 0 and 1.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    public static readonly Color White = new(1, 1, 1);
    public static readonly Color Black = new(0, 0, 0);
    public static readonly Color Clear = new(0, 0, 0, 0);

    /// <summary>Parses "#rgb", "#rrggbb" or "#rrggbbaa". Throws if the text has another format.</summary>
    public static Color Parse(string text) => TryParse(text, out var color)
        ? color
        : throw new FormatException($"'{text}' is not a colour; write it like #ff8800.");

    /// <summary>Parses "#rgb", "#rrggbb" or "#rrggbbaa". Returns false if the text has another format.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, out Color color)
    {
        color = default;
        if (text.Length is not (4 or 7 or 9) || text[0] != '#'
            || !uint.TryParse(text[1..], NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var bits))
            return false;
        color = text.Length switch
        {
            4 => FromBytes((bits >> 8 & 15) * 17, (bits >> 4 & 15) * 17, (bits & 15) * 17, 255),
            7 => FromBytes(bits >> 16, bits >> 8 & 255, bits & 255, 255),
            _ => FromBytes(bits >> 24, bits >> 16 & 255, bits >> 8 & 255, bits & 255),
        };
        return true;
    }

    public static Color Lerp(Color from, Color to, float fraction) => new(
        float.Lerp(from.R, to.R, fraction), float.Lerp(from.G, to.G, fraction), float.Lerp(from.B, to.B, fraction), float.Lerp(from.A, to.A, fraction));

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public Color WithAlpha(float alpha) => this with { A = alpha };

    public override string ToString() => $"#{Byte(R):x2}{Byte(G):x2}{Byte(B):x2}{Byte(A):x2}";

    private static Color FromBytes(uint r, uint g, uint b, uint a) => new(r / 255f, g / 255f, b / 255f, a / 255f);

    private static int Byte(float part) => (int)MathF.Round(Math.Clamp(part, 0, 1) * 255);
}
