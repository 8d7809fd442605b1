/*
 * Draws coins, gems, cards and other rewards, with later shapes covering earlier ones. Coin, Gem,
 * Crown and Card are also building blocks: Pack heaps coins and gems, Ranking shrinks the crown,
 * and Coins, Cards and Pig reuse drawings of this class. A change to one of these therefore shows
 * in several images.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>Things that players win, own or spend. Each is drawn around the origin. All but the pig are up to about 100 wide.</summary>
public static class Treasures
{
    /// <summary>
    /// The legs, ears and face in Pig are placed by hand against this outline, so they must move if
    /// it changes. It is internal, so classes beyond this one can use it too.
    /// </summary>
    internal const string PigBody = "M-74 2C-74 -44 -32 -58 2 -58C44 -58 72 -34 72 2C72 38 40 54 0 54C-42 54 -74 40 -74 2Z";

    public static void Coin(Painter p)
    {
        p.Toy(Circle(0, 0, 44), Gold, 8, 4, 6, dark: "#D8891C", light: "#FFF0B0");
        p.Fill(Circle(0, 0, 31), "#F6B22E", "#C97A14", 4);
        p.Fill(Star(0, 1, 20), "#FFF0B0", "#C97A14", 4);
    }

    /// <summary>The gold of a battle: one coin on top of another.</summary>
    public static void Coins(Painter p)
    {
        p.Place(Coin, 18, -14, 78);
        // The larger coin is drawn second and covers part of the one behind it.
        p.Place(Coin, -8, 8, 88);
    }

    public static void Gem(Painter p)
    {
        const string shape = "M-26 -34H26L44 -8L0 42L-44 -8Z";
        // The base colour stays visible only in the middle facet, the triangle from -16 and 16 at
        // the top to the tip at 42. The fills below cover the rest.
        p.Fill(shape, "#B45CFF");
        p.Fill("M-26 -34L-16 -8H-44ZM16 -8L26 -34L44 -8Z", "#CC8BFF");
        p.Fill("M-26 -34H26L16 -8H-16Z", "#E7C4FF");
        p.Fill("M-44 -8H-16L0 42Z", "#A447F0");
        p.Fill("M44 -8H16L0 42Z", "#7A2CC2");
        p.Fill("M-20 -28H-4L-10 -14H-18Z", White, .85f);
        // The outline comes last because the facets reach the edge and would hide the inner half
        // of the stroke.
        p.Line(shape, Ink, 6);
    }

    public static void Food(Painter p)
    {
        // The bone is stroked twice. This wide stroke leaves an ink rim of 5 on either side of the
        // later stroke of 10, which also hides the outlines of the knobs where they join the
        // shaft. The meat then covers the upper end.
        p.Line("M14 16L34 36", Ink, 20);
        p.Toy(Circle(30, 42, 8), "#FFF4DC", 2, 1, 5);
        p.Toy(Circle(41, 30, 8), "#FFF4DC", 2, 1, 5);
        p.Line("M14 16L34 36", "#FFF4DC", 10);
        p.Toy("M-38 -30C-20 -52 16 -44 26 -18C32 0 28 16 18 22C2 30 -22 28 -36 10C-46 -4 -46 -20 -38 -30Z", "#E8703A", 8, 4, 6);
        p.Line("M-28 -20C-20 -32 -6 -34 4 -30", "#FFC9A0", 7);
    }

    public static void Experience(Painter p)
    {
        p.Toy(Star(0, 3, 47, 5, .56f), "#4FA8F5", 7, 4, 6, dark: "#2563B8", light: "#BFE4FF");
    }

    public static void Trophy(Painter p)
    {
        // The handles end inside the cup, which is drawn later and hides their ends.
        p.Bar("M-30 -30C-54 -30 -50 4 -22 6M30 -30C54 -30 50 4 22 6", "#F2AE25", 7, 10);
        p.Toy("M-8 8H8V26H-8Z", "#E39A1E", 3, 2, 6);
        p.Toy("M-24 24H24L28 42H-28Z", "#8A5A33", 5, 3, 6);
        p.Toy("M-32 -42H32C34 -6 22 16 0 16C-22 16 -34 -6 -32 -42Z", Gold, 8, 4, 6, dark: "#E0921C", light: "#FFF3B8");
        p.Fill(Star(0, -16, 13, 5, .48f), "#FFF3B8", "#C97A14", 3);
    }

    public static void Crown(Painter p)
    {
        p.Toy("M-44 -22L-22 2L0 -38L22 2L44 -22L36 34H-36Z", Gold, 7, 4, 6);
        p.Line("M-35 24H35", "#C97A14", 5);
        // The jewels sit on the three points of the crown, each centred 2 above its tip.
        foreach (var (x, y, c) in new[] { (-44, -24, "#E5483A"), (0, -40, "#4FA8F5"), (44, -24, "#E5483A") })
            p.Toy(Circle(x, y, 7), c, 2, 1, 4.5f);
    }

    public static void Cards(Painter p)
    {
        // Each scope ends before the next card, so the turns of 16 and -12 do not add up. The
        // front card is upright.
        using (p.At(12, 0, 1, 16))
            p.Toy(Round(-22, -32, 44, 62, 8), Rarity.Epic.Colour, 4, 2, 5);
        using (p.At(-12, 0, 1, -12))
            p.Toy(Round(-22, -32, 44, 62, 8), Rarity.Rare.Colour, 4, 2, 5);
        Card(p, Rarity.Common);
    }

    /// <summary>
    /// Takes its colour from the rarity alone, so a new entry in Rarity.All gets its icon without a
    /// change here.
    /// </summary>
    public static void Card(Painter p, Rarity rarity)
    {
        p.Toy(Round(-23, -33, 46, 66, 8), rarity.Colour, 5, 3, 5);
        p.Fill(Star(0, 1, 14), White);
    }

    public static void Pig(Painter p)
    {
        Tone pink = "#FF9DB0";
        // The legs start at 36, above the belly at about 54, so the body drawn later hides their
        // tops.
        p.Toy("M-54 36H-30V64H-54ZM28 36H52V64H28Z", Shade(pink, .15f), 4, 2, 5);
        p.Bar("M66 -8C84 -14 88 6 76 8", pink, 6);
        p.Toy(PigBody, pink, 11, 5, 5.5f);
        p.Toy("M-52 -40C-60 -66 -52 -78 -44 -80C-32 -76 -22 -66 -20 -54Z", pink, 4, 2, 5);
        p.Toy("M2 -54C4 -76 16 -82 26 -80C34 -70 32 -54 28 -44Z", pink, 4, 2, 5);
        p.Line("M26 -44H50", Ink, 9);
        p.Oval(-46, -12, 6.5f, 8.5f, Ink);
        // The glint lies 2 to the left of the eye's centre and 3 above it; the other eye repeats
        // this.
        p.Oval(-48, -15, 2.4f, 3, White);
        p.Oval(0, -12, 6.5f, 8.5f, Ink);
        p.Oval(-2, -15, 2.4f, 3, White);
        p.Toy(Ellipse(-24, 8, 21, 16), "#FFB9C6", 5, 3, 5);
        p.Oval(-31, 8, 4, 6, Ink);
        p.Oval(-17, 8, 4, 6, Ink);
        p.Oval(-56, 10, 8, 5, "#F0627C", .6f);
        p.Oval(12, 10, 8, 5, "#F0627C", .6f);
        p.Line("M-34 32Q-24 40 -12 32", Ink, 5);
        // Centred at 38, the middle of the slot from 26 to 50. Drawn last, it stands in front of
        // the body and ears.
        p.Place(Coin, 38, -64, 40);
    }
}
