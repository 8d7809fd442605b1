/*
 * Builds title ribbons and larger result ribbons from one drawing routine. Pictures walks two
 * tables of names and colours, gives both groups their own size, and passes the colour on to Draw.
 * Draw paints the two tails first and the cloth over them, so that the inner ends of the tails
 * vanish behind it.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>Ribbons for titles and results.</summary>
public static class Ribbons
{
    private static readonly Tone Pewter = "#7C8FA6";

    /// <summary>
    /// Static fields are initialised from top to bottom, so Pewter has to stay above this table and
    /// Results.
    /// </summary>
    private static readonly (string Name, Tone Colour)[] Titles =
        [("blue", Blue), ("gold", Gold), ("red", Red), ("green", Green), ("steel", Pewter), .. Rarity.All.Select(r => (r.Name, r.Colour))];

    private static readonly (string Name, Tone Colour)[] Results = [("victory", Gold), ("defeat", Red), ("draw", Pewter)];

    public static IEnumerable<Picture> Pictures =>
    [
        .. Titles.Select(r => new Picture($"ribbon_{r.Name}", 108, 78, p => Draw(p, 108, 66, 26, r.Colour), new Borders(52, 0, 52, 0))),
        .. Results.Select(r => new Picture($"ribbon_{r.Name}", 148, 124, p => Draw(p, 148, 112, 44, r.Colour), new Borders(72, 0, 72, 0))),
    ];

    private static void Draw(Painter p, float width, float height, float tail, Tone colour)
    {
        const float top = 2.5f;
        foreach (var side in new[] { -1, 1 })
        {
            // One set of left-hand coordinates serves both tails: side -1 starts at 0 unflipped,
            // side 1 starts at width with x reversed.
            using (p.Stretched(side < 0 ? 0 : width, top, -side, 1))
            {
                p.Toy($"M{tail + 16} {height * .24f}H2L17 {height * .62f}L2 {height + 7}H{tail + 16}Z", Shade(colour, .22f), 0, 2, 4);
                p.Fill($"M{tail + 1} {height}L{tail + 17} {height + 7}V{height - 2}Z", Shade(colour, .6f), Ink, 3);
            }
        }

        var cloth = width - 2 * tail;
        p.Fill(Round(tail - 2, top - 2, cloth + 4, height + 4, 6), Ink);
        p.Fill(Round(tail + 2, top + 2, cloth - 4, height - 4, 4), Shade(colour, .35f));
        // Ending 6 units above the darker fill leaves a shaded lip along the bottom.
        p.Fill(Round(tail + 2, top + 2, cloth - 4, height - 10, 4), colour);
        p.Fill(Round(tail + 2, top + 2, cloth - 4, (height - 10) * .46f, 3), White, .14f);
        p.Line($"M{tail + 6} {top + 5}H{width - tail - 6}", Light(colour, .6f), 3);
    }
}
