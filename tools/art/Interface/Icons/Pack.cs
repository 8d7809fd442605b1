/*
 * Draws piles of coins or gems in and around containers. The record holds what differs between the
 * two kinds, so the layouts can serve either one, and Pictures decides which kind is shown in
 * which container. A container is painted from back to front: a heap first, then the body that
 * hides its lower half, then fittings, and in most cases a few loose pieces at the foot. Heap
 * places the pieces through the Piece delegate.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>Coins and gems for sale, from a handful to a wagon. Each is drawn around the origin, about 100 wide.</summary>
public sealed record Pack(Action<Painter> Piece, Tone Cloth, Tone Seal, Tone Star)
{
    private static readonly Tone Wood = "#B9793F";

    private static readonly Pack Coins = new(Treasures.Coin, "#C98F52", Gold, "#C97A14");
    private static readonly Pack Gems = new(Treasures.Gem, "#7B55C7", "#E7C4FF", "#7A2CC2");

    public static IEnumerable<Picture> Pictures =>
    [
        Show("coins_handful", Coins.Handful),
        Show("coins_pouch", Coins.Pouch),
        Show("coins_crate", Coins.Crate),
        Show("gems_handful", Gems.Handful),
        Show("gems_pouch", Gems.Pouch),
        Show("gems_bucket", Gems.Bucket),
        Show("gems_barrel", Gems.Barrel),
        Show("gems_wagon", Gems.Wagon),
    ];

    /// <summary>
    /// The drawings stay within about 60 of the origin on each side, which is what an image of 120
    /// by 120 holds.
    /// </summary>
    private static Picture Show(string name, Action<Painter> draw) => Picture.Centred(name, 120, 120, draw);

    private void Handful(Painter p) => Heap(p, (-26, 20, 46, -8), (26, 22, 46, 10), (0, -6, 50, 0), (2, 28, 50, 4));

    private void Pouch(Painter p)
    {
        // These pieces must come before the cloth, which covers their lower halves and makes them
        // seem to stick out of the neck.
        Heap(p, (-20, -26, 36, -14), (20, -26, 36, 14), (0, -34, 40, 0), (-4, -20, 36, 0));
        p.Toy("M-28 -14C-44 0 -50 20 -42 36C-30 50 30 50 42 36C50 20 44 0 28 -14Z", Cloth, 8, 4, 6);
        p.Bar("M-31 -15Q0 0 31 -15", Parchment, 6.5f, 7.5f);
        p.Toy(Circle(0, 20, 15), Seal, 4, 2.5f, 5);
        // Two things named Star meet here: the method makes the outline, and the record's property
        // gives its colour.
        p.Fill(Shapes.Star(0, 21, 8), Star);
        Heap(p, (-40, 40, 24, 0), (42, 40, 26, 0));
    }

    private void Crate(Painter p)
    {
        Heap(p, (-30, -20, 38, -10), (30, -20, 38, 10), (-10, -32, 42, -6), (14, -30, 42, 8), (0, -14, 40, 0), (-24, -6, 36, 0), (24, -6, 36, 0));
        p.Toy("M-48 -4H48L42 44H-42Z", Wood, 8, 4, 6);
        p.Line("M-45 14H45M-43 30H43", Shade(Wood, .35f), 4.5f);
        // The straps lean inwards towards the bottom, from 34 to 30.6, because the crate narrows
        // from 48 to 42.
        p.Bar("M-34 -3L-30.6 43M34 -3L30.6 43", Steel, 8, 9);
        Heap(p, (-46, 42, 26, 0), (48, 40, 28, 0));
    }

    private void Bucket(Painter p)
    {
        Heap(p, (-24, -24, 38, -12), (24, -24, 38, 12), (0, -34, 42, 0), (-12, -16, 38, -4), (14, -16, 38, 6));
        p.Toy("M-40 -8H40L31 40Q0 48 -31 40Z", Steel, 9, 4, 6);
        p.Line("M-34 26Q0 34 34 26", Shade(Steel, .35f), 4);
        // The rim spans -15 to -2 and so covers the top edge of the body at -8, along with the
        // pieces behind it.
        p.Toy(Round(-45, -15, 90, 13, 6.5f), Steel, 4, 3, 5.5f);
        p.Bar("M-39 -4C-36 26 36 26 39 -4", Iron, 4, 7);
        // The grip sits on the lowest point of the handle. That curve runs from -4 through two
        // control points at 26, so its middle lies at (2 * -4 + 6 * 26) / 8 = 18.5.
        p.Bar("M-10 18.5H10", Wood, 9, 7);
        Heap(p, (44, 40, 26, 0));
    }

    private void Barrel(Painter p)
    {
        Heap(p, (-22, -34, 36, -12), (22, -34, 36, 12), (0, -42, 40, 0), (-10, -28, 36, -4), (12, -28, 36, 6));
        p.Toy("M-33 -24H33C46 -6 46 24 33 44H-33C-46 24 -46 -6 -33 -24Z", Wood, 9, 4, 6);
        p.Line("M-13 -20C-18 0 -18 22 -13 40M13 -20C18 0 18 22 13 40", Shade(Wood, .35f), 4);
        p.Bar("M-36 -14Q0 -7 36 -14M-37 34Q0 41 37 34", Gold, 7, 8);
        p.Toy(Circle(0, 12, 13), Seal, 4, 2.5f, 5);
        p.Fill(Shapes.Star(0, 13, 7), Star);
        Heap(p, (-44, 40, 24, 0), (46, 38, 28, 0));
    }

    private void Wagon(Painter p)
    {
        Heap(p, (-34, -16, 36, -12), (34, -16, 36, 12), (-18, -30, 38, -8), (18, -30, 38, 8), (0, -42, 38, 0), (0, -20, 40, 0), (-20, -10, 36, 0), (20, -10, 36, 0));
        p.Toy("M-54 -6H54L46 26H-46Z", Wood, 7, 4, 6);
        p.Line("M-50 9H50", Shade(Wood, .35f), 4.5f);
        p.Bar("M0 -5V25", Gold, 7, 8);
        // The wheels come last and overlap the lower edge of the wagon. The spokes reach 9 from
        // the hub, just within the dark disc of radius 10.
        foreach (var x in new[] { -28, 28 })
        {
            p.Toy(Circle(x, 26, 18), Gold, 5, 3, 6);
            p.Fill(Circle(x, 26, 10), Shade(Wood, .5f));
            p.Line($"M{x - 9} 26H{x + 9}M{x} 17V35", Gold, 4.5f);
            p.Fill(Circle(x, 26, 4), Steel, Ink, 2.5f);
        }
    }

    /// <summary>
    /// Paints in list order, so later pieces cover earlier ones; put the front pieces last. Y grows
    /// downwards, so a negative Y lifts a piece.
    /// </summary>
    private void Heap(Painter p, params (float X, float Y, float Size, float Turn)[] pieces)
    {
        foreach (var (x, y, size, turn) in pieces)
            p.Place(Piece, x, y, size, turn);
    }
}
