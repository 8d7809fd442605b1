/*
 * Holds named tones, parsed from text by Tone's conversion when the class is initialised, so a
 * malformed colour only fails at run time. Painter.Toy falls back on Shade and Light for its
 * edges.
 */
namespace Taloran.Art.Interface.Drawing;

/// <summary>The recurring colours of the interface, and the shade and light for any colour.</summary>
public static class Palette
{
    public static readonly Tone Ink = "#2B1D1A";
    public static readonly Tone White = "#FFFFFF";
    public static readonly Tone Night = "#1A1024";

    public static readonly Tone Blue = "#2E7BD6";
    public static readonly Tone BlueLight = "#7DBBFF";
    public static readonly Tone BlueDark = "#1B4C8C";
    public static readonly Tone Red = "#D9442F";

    public static readonly Tone Gold = "#FFC93C";
    public static readonly Tone Steel = "#C9D3DC";
    public static readonly Tone Iron = "#CFD8E0";
    public static readonly Tone Wood = "#8A5A33";
    public static readonly Tone Frame = "#A5693A";
    public static readonly Tone Recess = "#3E2A20";
    public static readonly Tone Parchment = "#F8EACB";
    public static readonly Tone Linen = "#F3E6C4";
    public static readonly Tone Stone = "#B9B2A6";
    public static readonly Tone Green = "#5BBB45";

    /// <summary>
    /// Static fields are set in textual order, so an initialiser above this line must not call
    /// Shade or Light.
    /// </summary>
    private static readonly Tone Dusk = "#3B1E3E";
    private static readonly Tone Sun = "#FFF7DC";

    /// <summary>
    /// Mixing with a purple instead of black tints the shade: white becomes (200, 192, 201).
    /// </summary>
    public static Tone Shade(Tone colour, float share = .28f) => colour.Mix(Dusk, share);

    public static Tone Light(Tone colour, float share = .45f) => colour.Mix(Sun, share);
}
