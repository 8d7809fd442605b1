/*
 * Paints one small flag for each entry of a table that maps a code to a ground colour and a
 * design. Pictures turns each entry into a picture: it clips to the cloth, fills the ground, runs
 * the design, lays a sheen over the upper part and draws the outline last. A design combines at
 * most one pattern, such as Band or Wedge, with at most one emblem. Patterns and emblems use the
 * cloth's own coordinates, from 0 to 72 across and 0 to 48 down.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>The flags of players, by country code. All are invented.</summary>
public static class Flags
{
    private const float Width = 72;
    private const float Height = 48;

    /// <summary>
    /// These colours must stay above the table. Static fields are initialised in the order of the
    /// text, and the table copies the ground colours while it is being built.
    /// </summary>
    private static readonly Tone Cream = "#FFF6DC";
    private static readonly Tone Leaf = "#3C9A4E";
    private static readonly Tone Violet = "#6B3FA0";
    private static readonly Tone Sea = "#2FAF9F";
    private static readonly Tone Flame = "#F58B22";
    private static readonly Tone Coral = "#E0563F";
    private static readonly Tone Rose = "#F27E9D";
    private static readonly Tone Slate = "#4A5A78";

    /// <summary>
    /// The pattern must run before the emblem, or it would paint over it. Emblems sit where their
    /// pattern leaves room or crosses. In de and es the emblem has the ground's colour, so it looks
    /// like a gap in the band.
    /// </summary>
    private static readonly (string Code, Tone Ground, Action<Painter> Design)[] All =
    [
        ("xx", "#8E99A8", p => Emblem(p, Circle(36, 24, 12), Cream)),
        ("au", Sea, p => { Diagonal(p, Gold); Emblem(p, Star(20, 17, 9), Cream); }),
        ("br", Cream, p => { Edges(p, Leaf); Emblem(p, Star(36, 24, 10), Gold); }),
        ("ca", Flame, p => { Pales(p, Cream); Emblem(p, Drop(36, 24), Coral); }),
        ("cn", Violet, p => { Diagonal(p, Coral); Emblem(p, Star(20, 17, 9), Gold); }),
        ("de", Slate, p => { Band(p, Gold); Emblem(p, Diamond(36, 24), Slate); }),
        ("dk", Sea, p => Cross(p, Gold)),
        ("eg", Gold, p => { Wedge(p, Sea); Emblem(p, Circle(48, 24, 9), Coral); }),
        ("es", Violet, p => { Band(p, Gold); Emblem(p, Circle(36, 24, 8), Violet); }),
        ("fr", Rose, p => { Pales(p, Slate); Emblem(p, Diamond(36, 24), Cream); }),
        ("gb", Slate, p => { Cross(p, Rose); Emblem(p, Circle(26, 24, 9), Cream); }),
        ("id", Leaf, p => { Waves(p, Cream); Emblem(p, Circle(36, 15, 8), Flame); }),
        ("ie", Gold, p => { Pales(p, Leaf); Emblem(p, Drop(36, 24), Leaf); }),
        ("in", Sea, p => { Edges(p, Flame); Emblem(p, Star(36, 24, 10, 8, .55f), Cream); }),
        ("it", Leaf, p => { Wedge(p, Cream); Emblem(p, Drop(52, 24), Gold); }),
        ("jp", Slate, p => { Waves(p, Coral); Emblem(p, Circle(36, 15, 8), Cream); }),
        ("kr", Cream, p => { Diagonal(p, Sea); Emblem(p, Diamond(36, 24), Coral); }),
        ("mx", Flame, p => { Wedge(p, Violet); Emblem(p, Star(51, 24, 9), Cream); }),
        ("nl", Blue, p => { Edges(p, Flame); Emblem(p, Drop(36, 24), Cream); }),
        ("nz", Violet, p => { Waves(p, Sea); Emblem(p, Star(36, 15, 9), Cream); }),
        ("pl", Coral, p => { Band(p, Slate); Emblem(p, Star(36, 24, 8), Cream); }),
        ("pt", Rose, p => { Cross(p, Leaf); Emblem(p, Circle(26, 24, 9), Gold); }),
        ("ru", Cream, p => { Wedge(p, Slate); Emblem(p, Diamond(50, 24), Coral); }),
        ("se", Violet, p => Cross(p, Cream)),
        ("sg", Rose, p => { Band(p, Cream); Emblem(p, Diamond(36, 24), Violet); }),
        ("th", Gold, p => { Edges(p, Violet); Emblem(p, Drop(36, 24), Violet); }),
        ("tr", Sea, p => { Pales(p, Coral); Emblem(p, Star(36, 24, 10), Cream); }),
        ("us", Blue, p => { Diagonal(p, Cream); Emblem(p, Star(20, 17, 9), Gold); }),
        ("vn", Slate, p => { Edges(p, Gold); Emblem(p, Circle(36, 24, 8), Gold); }),
    ];

    /// <summary>
    /// The extra 4 in each direction leave a margin of 2 around the cloth for the outer half of the
    /// outline.
    /// </summary>
    public static IEnumerable<Picture> Pictures => All.Select(flag => new Picture($"flag_{flag.Code}", Width + 4, Height + 4, p =>
    {
        var cloth = Round(2, 2, Width, Height, 8);
        // The clip is set in the picture's coordinates, before the origin moves by 2 to the
        // cloth's corner. The other way round, the cloth would be shifted twice.
        using (p.Inside(cloth))
        using (p.At(2, 2))
        {
            p.Fill(Box(0, 0, Width, Height), flag.Ground);
            flag.Design(p);
            p.Fill(Box(0, 0, Width, Height * .3f), White, .2f);
        }

        // Drawn outside the clip, which would otherwise cut off the outer half of this line.
        p.Line(cloth, Ink, 4);
    }));

    /// <summary>
    /// Two stripes of 15 leave 18 of the ground between them, from 33 down to 15.
    /// </summary>
    private static void Edges(Painter p, Tone colour) => p.Fill(Box(0, 0, Width, 15) + Box(0, 33, Width, 15), colour);

    private static void Band(Painter p, Tone colour) => p.Fill(Box(0, 13, Width, 22), colour);

    /// <summary>
    /// Uprights of 20 at both sides leave 32 of the ground for an emblem centred at 36.
    /// </summary>
    private static void Pales(Painter p, Tone colour) => p.Fill(Box(0, 0, 20, Height) + Box(52, 0, 20, Height), colour);

    /// <summary>
    /// The upright spans 20 to 32, left of the middle. The arms therefore cross at 26, 24, which is
    /// where gb and pt put their circles.
    /// </summary>
    private static void Cross(Painter p, Tone colour) => p.Fill(Box(0, 18, Width, 12) + Box(20, 0, 12, Height), colour);

    /// <summary>
    /// Fills the lower right half, so the emblems at 20, 17 lie on the ground colour.
    /// </summary>
    private static void Diagonal(Painter p, Tone colour) => p.Fill($"M0 {Height}L{Width} 0V{Height}Z", colour);

    /// <summary>
    /// The tip reaches 34, so emblems on these flags are centred further right, at 48 to 52.
    /// </summary>
    private static void Wedge(Painter p, Tone colour) => p.Fill($"M0 0L34 24L0 {Height}Z", colour);

    /// <summary>
    /// Each T mirrors the previous control point, so the four arcs of 18 alternate between crest
    /// and trough. The crests reach 26.5, below the emblems centred at 15.
    /// </summary>
    private static void Waves(Painter p, Tone colour) => p.Fill($"M0 30Q9 23 18 30T36 30T54 30T72 30V{Height}H0Z", colour);

    private static void Emblem(Painter p, string shape, Tone colour) => p.Fill(shape, colour);

    private static string Diamond(float x, float y) => $"M{x} {y - 12}L{x + 10} {y}L{x} {y + 12}L{x - 10} {y}Z";

    /// <summary>A drop that can be a leaf or a flame.</summary>
    private static string Drop(float x, float y) => $"M{x} {y - 13}C{x + 14} {y - 1} {x + 9} {y + 11} {x} {y + 12}C{x - 9} {y + 11} {x - 14} {y - 1} {x} {y - 13}Z";
}
