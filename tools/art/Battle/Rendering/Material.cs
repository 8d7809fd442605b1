using System.Numerics;
using SkiaSharp;

namespace Taloran.Art.Battle.Rendering;

/// <summary>Three tones of a colour.</summary>
/// <param name="Glint">Strength of the white highlight.</param>
/// <param name="Glow">How strongly the colour glows, from 0 to 1. At 1, it looks the same in light and shade.</param>
public sealed record Paint(Vector3 Base, Vector3 Shade, Vector3 Light, float Glint = 0, float Glow = 0)
{
    public static Paint Of(string tone, string shade, string light, float glint = 0, float glow = 0) =>
        new(Colour(tone), Colour(shade), Colour(light), glint, glow);

    private static Vector3 Colour(string hex)
    {
        var c = SKColor.Parse(hex);
        return new Vector3(c.Red, c.Green, c.Blue) / 255;
    }
}

/// <summary>The paint of a shape for each side. Only materials in the team colour differ between the sides.</summary>
public sealed record Material(Paint Home, Paint Visitor)
{
    public static implicit operator Material(Paint paint) => new(paint, paint);

    public Paint On(Side side) => side == Side.Home ? Home : Visitor;
}
