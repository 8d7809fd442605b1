/*
 * Builds the framed backgrounds for cards, chest slots and store cells. Card, Back, Slot and Cell
 * share Draw, which paints the rim and then calls an action to fill the hollow under a clip. The
 * callers differ in the size of the hollow, the colours and what they paint inside it. The empty
 * card, the rim of the selected card, the cost disc and the level plate have their own shapes and
 * don't use Draw.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using Taloran.Art.Interface.Icons;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>Coloured frames and their backgrounds, for cards, chest slots and items in the store.</summary>
public static class Frames
{
    private const int CardWidth = 168;
    private const int CardHeight = 204;

    /// <summary>Height of a card without the bar that counts its copies.</summary>
    private const int ShortCardHeight = 173;

    /// <summary>Height of the part of a card that shows its figure.</summary>
    private const int CardPicture = 147;

    public static IEnumerable<Picture> Pictures =>
    [
        .. Rarity.All.SelectMany(Cards),
        new("card_empty", CardWidth, CardHeight, EmptyCard),
        new("card_rim", 64, 64, CardRim, new Borders(30, 30, 30, 30)),
        new("card_cost", 48, 48, p => p.Toy(Circle(24, 24, 22), "#F5B32E", 5, 2.5f, 3.8f, "#D8891C", "#FFE79A")),
        .. Slots,
        .. Cells,
    ];

    /// <summary>
    /// The state is the end of the picture's name and is also compared in Slot, so renaming "empty"
    /// here alone would lose the mark in its hollow.
    /// </summary>
    private static IEnumerable<Picture> Slots =>
    [
        Slot("open", "#FFC93C", "#FFF0A8", "#F29A2A", .35f),
        Slot("unlocking", "#3F8FE8", "#CFEBFF", "#4C93DB", .12f),
        Slot("locked", Frame, "#D9B27A", "#8F6238", 0),
        Slot("empty", Palette.Wood, "#5A3A24", "#4A2E1C", 0),
    ];

    /// <summary>
    /// The borders in Cell cover the rounded corners of the hollow. It starts at 11 with a radius
    /// of 11, so corners end at 22, within 26. At the lower end, 16 of frame and 11 of radius make
    /// 27, within 28.
    /// </summary>
    private static IEnumerable<Picture> Cells =>
    [
        Cell("gold", Gold, "#FFF3B8", "#EE9A3A", .35f),
        Cell("offer", Gold, "#6FB6F7", "#1F5AA8", .16f),
        Cell("pink", "#FF9DB0", "#FFE3EA", "#E2718E", .3f),
        Cell("green", Green, "#E4F7B8", "#6CB24A", .3f),
        Cell("blue", Block.Blue.Face, "#CFEBFF", "#4C93DB", .25f),
        Cell("orange", "#F2A13A", "#FFF0B8", "#E79A36", .25f),
        Cell("purple", "#A259E6", "#EBD2FF", "#8F4AD6", .25f),
        Cell("grey", Block.Grey.Face, "#C9C4BA", "#8F897F", .12f),
        .. Rarity.All.Select(r => Cell(r.Name, r.Colour, r.Sky, r.Dusk, .2f)),
    ];

    /// <summary>Draws a frame with a rim around a hollow. The action paints the hollow.</summary>
    private static void Draw(Painter p, float width, float height, Tone rim, float hollowWidth, float hollowHeight, float radius, Action<string> paintHollow)
    {
        // The same margin serves for the sides and the top; what is left of the height goes below
        // the hollow. A slot has (170 - 146) / 2 = 12 at the top and 210 - 12 - 179 = 19 at the
        // bottom.
        var margin = (width - hollowWidth) / 2;
        p.Fill(Round(0, 0, width, height, 20), Ink);
        p.Fill(Round(4, 4, width - 8, height - 8, 17), Shade(rim, .38f));
        // Ends 6.5 above the darker fill, which stays visible as the rim's lower edge.
        p.Fill(Round(4, 4, width - 8, height - 14.5f, 17), rim);
        p.Line($"M22 7.5H{width - 22}", Light(rim, .65f), 4);
        p.Fill(Round(margin - 3.5f, margin - 3.5f, hollowWidth + 7, hollowHeight + 7, radius + 2.5f), Ink);
        var hollow = Round(margin, margin, hollowWidth, hollowHeight, radius);
        // The action runs at once, while the clip is set. It still uses the picture's coordinates,
        // not the hollow's, so callers have to add the margin themselves.
        using (p.Inside(hollow))
            paintHollow(hollow);
    }

    private static IEnumerable<Picture> Cards(Rarity rarity)
    {
        yield return new Picture($"frame_{rarity.Name}", CardWidth, CardHeight, p => Card(p, CardHeight, rarity.Colour, rarity.Sky, rarity.Dusk, .13f));
        yield return new Picture($"frame_{rarity.Name}_short", CardWidth, ShortCardHeight, p => Card(p, ShortCardHeight, rarity.Colour, rarity.Sky, rarity.Dusk, .13f));
        // Mixes the rarity's colour with grey rather than replacing it, so a trace of it remains
        // on the locked card. The sky and dusk colours are the same for each rarity.
        yield return new Picture($"frame_{rarity.Name}_locked", CardWidth, CardHeight, p => Card(p, CardHeight, rarity.Colour.Mix("#7C7A80", .62f), "#A9A7B0", "#5E5B6A", .06f));
        yield return new Picture($"level_{rarity.Name}", 142, 31, p => Level(p, rarity.Colour));
        yield return new Picture($"card_back_{rarity.Name}", CardWidth, CardHeight, p => Back(p, rarity.Colour));
    }

    private static void Card(Painter p, float height, Tone rim, Tone sky, Tone dusk, float rays) =>
        Draw(p, CardWidth, height, rim, 142, CardPicture, 12, hollow =>
        {
            p.FillRadial(hollow, 70, 60, 123, sky, dusk);
            p.Rays(60, 50, 220, 14, White, rays, 5);
            // A shadow under the figure. The 13 is the margin that Draw works out for a hollow of
            // 142, so it must change with that width. The centre, 13 + 147 + 4 = 164, lies 4 below
            // the hollow, and the clip leaves only the upper part.
            p.Oval(84, 13 + CardPicture + 4, 90, 22, Shade(dusk, .3f), .6f);
        });

    /// <summary>The plate at a figure's feet that shows its level.</summary>
    private static void Level(Painter p, Tone colour)
    {
        // The clip starts 20 above the picture, so its upper corners fall outside. The plate gets
        // a straight upper edge and rounded lower corners.
        using (p.Inside(Round(0, -20, 142, 51, 12)))
        {
            p.Fill(Box(0, 0, 142, 31), Shade(colour, .55f));
            p.Fill(Box(0, 3, 142, 3), Shade(colour, .3f));
            p.Fill(Box(0, 0, 142, 3), Ink);
        }
    }

    private static void Back(Painter p, Tone colour) =>
        Draw(p, CardWidth, CardHeight, colour, 134, 163, 9, hollow =>
        {
            p.Fill(hollow, BlueDark);
            // The stripes run down to the right, so the first ones start left of the picture to
            // reach the lower left of the hollow. The clip cuts off what lies outside.
            for (var x = -180; x < 200; x += 44)
                p.Line($"M{x} 0l220 220", White, 14, .08f);
            p.Toy(Circle(84, 98, 42), colour, 6, 4, 4);
            p.Place(Treasures.Crown, 84, 97, 52);
        });

    private static void EmptyCard(Painter p)
    {
        p.Fill(Round(0, 0, CardWidth, CardHeight, 20), "#173F75");
        p.Line(Round(5, 5, CardWidth - 10, CardHeight - 10, 16), "#5E9BE6", 4, .75f, dashed: true);
        using (p.Layer(null, .28f))
            p.Place(Places.Army, 84, 92, 90);
    }

    /// <summary>The gold rim around the selected card. It is 8 wide.</summary>
    private static void CardRim(Painter p)
    {
        p.Line(Round(4, 4, 56, 56, 22), Ink, 8);
        // The gold covers 3.5 to 8.1 from the edge, so of the dark line only the outer 3.5 remain.
        p.Line(Round(5.8f, 5.8f, 52.4f, 52.4f, 20.4f), Gold, 4.6f);
        p.Line("M28 5H36", "#FFF0B0", 2);
    }

    private static Picture Slot(string state, Tone rim, Tone light, Tone edge, float rays) =>
        new($"slot_{state}", 170, 210, p => Draw(p, 170, 210, rim, 146, 179, 11, hollow =>
        {
            p.FillRadial(hollow, 85, 87, 122, light, edge);
            p.Rays(85, 93, 160, 12, White, rays, 8);
            // The hollow starts at 12, so 7 of this strip are visible as a shadow under the rim.
            p.Fill(Box(0, 0, 170, 19), Ink, .25f);
            if (state == "empty")
            {
                using (p.At(85, 88, .56f))
                {
                    p.Fill("M-82 -8C-88 -52 -66 -78 -38 -80L66 -66C92 -62 96 -42 84 -16V44L40 74L-82 52Z", "#3C2415");
                    p.Line("M-82 -8L40 6L84 -16M40 6V74", "#5A3A24", 7);
                }
            }
        }));

    // The borders are narrow so that the light beams stay straight when the game enlarges the cell.
    private static Picture Cell(string name, Tone rim, Tone light, Tone edge, float rays) =>
        new($"cell_{name}", 170, 110, p => Draw(p, 170, 110, rim, 148, 83, 11, hollow =>
        {
            p.FillRadial(hollow, 85, 50, 90, light, edge);
            p.Rays(85, 50, 170, 16, White, rays, 6);
        }), new Borders(26, 26, 26, 28));
}
