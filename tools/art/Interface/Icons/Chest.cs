/*
 * Draws chests and a piggy bank as separate layers, so that closed, opening and full chests can be
 * stacked from the same pictures. Parts pairs each name with a drawing action, and Pictures and
 * LargePictures turn these pairs into images through Draw, which gives them all the same origin.
 * From back to front, the layers are the open lid, the goods and the box. The lid, box, opening
 * and goods meet along the same rim points, so a change to one affects the others.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>A kind of chest. Its colours, and sometimes a mark on the lid, distinguish it from the others.</summary>
public sealed record Chest(string Name, Tone Boards, Tone Bands, Tone Lock, Action<Painter>? Mark = null, bool Stars = false)
{
    /// <summary>
    /// Each name becomes part of four picture names, such as chest_gold, chest_gold_lid,
    /// chest_gold_open and chest_gold_box. A mark is drawn in the coordinates of the closed lid.
    /// </summary>
    private static readonly Chest[] All =
    [
        new("tutorial", "#B9793F", "#8FA0AE", Steel),
        new("silver", "#8C9BB0", "#F0B23A", "#FFD867"),
        new("gold", "#F6B22E", "#C9582E", "#FFF0B0"),
        new("great", Blue, Gold, "#FFF0B0", p => p.Place(Treasures.Crown, -4, -52, 44)),
        new("magical", "#8E4FD0", "#5FE0D0", "#D6FFF8", Stars: true),
        new("free", "#67B84A", Linen, White, Bow),
        new("victory", Red, Gold, "#FFF0B0", p => p.Place(Treasures.Trophy, -2, -56, 40)),
    ];

    /// <summary>
    /// The front rim, from the left over the near corner at (40, 6) to the right. Box draws it as a
    /// line, and Goods uses it as the lower edge of its clip.
    /// </summary>
    private const string Mouth = "M-82 -8L40 6L84 -16";

    private static IEnumerable<(string Name, Action<Painter> Draw)> Parts =>
    [
        ("goods", Goods),
        ("piggy_bank", Pig), ("piggy_bank_lid", p => PigHalf(p, upper: true)), ("piggy_bank_box", p => PigHalf(p, upper: false)), ("piggy_bank_open", OpenPig),
        .. All.SelectMany(c => new (string, Action<Painter>)[] { (c.Name, c.Closed), ($"{c.Name}_lid", c.Lid), ($"{c.Name}_open", c.Open), ($"{c.Name}_box", c.Box) }),
    ];

    /// <summary>All parts have the same size so that the game can stack them. The chest stands on the lower edge.</summary>
    public static IEnumerable<Picture> Pictures => Parts.Select(static part => Draw("chest", part, 1, 1));

    /// <summary>Large versions of most parts, with finer lines, for screens that mainly show a chest.</summary>
    public static IEnumerable<Picture> LargePictures => Parts
        .Where(static part => !part.Name.EndsWith("_lid", StringComparison.Ordinal))
        .Select(static part => Draw("large_chest", part, 2, .65f));

    /// <summary>
    /// The box reaches down to y = 74, so at size 1 it ends at 118 + 74 = 192, which leaves room
    /// for its outline within 196. At size 2 with a line factor of .65, a line of width 5 becomes
    /// 6.5 wide instead of 10.
    /// </summary>
    private static Picture Draw(string name, (string Name, Action<Painter> Draw) part, float size, float lines) =>
        new($"{name}_{part.Name}", 200 * size, 196 * size, p =>
        {
            using (p.At(96 * size, 118 * size, size))
            using (p.ThinLines(lines))
                part.Draw(p);
        });

    private static void Pig(Painter p) => p.Place(Treasures.Pig, 0, 12, 100);

    /// <summary>Draws the upper or lower half of the piggy bank, which breaks above its eyes.</summary>
    private static void PigHalf(Painter p, bool upper)
    {
        // The crack has no starting point of its own; both uses put it after a move to (-100,
        // -32).
        const string crack = "L-66 -38L-50 -27L-34 -37L-14 -25L6 -36L26 -26L46 -37L62 -27L100 -34";
        // The clip runs from this edge to the crack, so -130 keeps what is above it and 130 what
        // is below.
        var end = upper ? -130 : 130;
        using var at = p.At(0, 12);
        using var half = p.Inside($"M-100 {end}V-32{crack}V{end}Z");
        Treasures.Pig(p);
        // This second clip narrows the first, so the ink stays on the pig's body. Each half shows
        // only its own side of the line, about 4.5 of the width of 9.
        using var body = p.Inside(Treasures.PigBody);
        p.Line($"M-100 -32{crack}", Ink, 9);
    }

    private static void OpenPig(Painter p)
    {
        using (p.At(24, -26, .94f, 22))
            PigHalf(p, upper: true);
    }

    private void Closed(Painter p)
    {
        // The box comes second because its lock starts at y = -14, above the rim, and must overlap
        // the lid.
        Lid(p);
        Box(p);
    }

    /// <summary>The closed lid. It belongs behind the box.</summary>
    private void Lid(Painter p)
    {
        const string top = "M-82 -8C-88 -52 -66 -78 -38 -80L66 -66C92 -62 96 -42 84 -16L40 6Z";
        const string end = "M40 6C32 -34 44 -64 66 -66C90 -64 96 -42 84 -16Z";
        // The seams run past the lid's edges on purpose: Toy clips the detail to the shape.
        p.Toy(top, Boards, 0, 6, 5, light: Light(Boards, .5f), detail: () =>
        {
            p.Line("M-96 -36L44 -19", Shade(Boards, .22f), 4);
            p.Line("M-90 -60L56 -44", Shade(Boards, .16f), 4);
        });
        p.Fill(end, Shade(Boards, .3f), Ink, 5);
        p.Line("M50 -6C46 -34 54 -52 66 -54C80 -52 84 -38 76 -18", Shade(Bands, .3f), 9);
        LidBand(p, "M-76 -7C-83 -45 -68 -75 -47 -79L-29 -77C-51 -71 -67 -41.5 -60 -5.5Z", "M-71.5 -19C-75 -45 -64 -67 -45 -73");
        LidBand(p, "M18 3.5C11 -34.5 26 -64 44 -68L62 -66C42 -60 26 -31 33 5Z", "M22.5 -8.5C19 -34.5 30 -56 46 -62");
        // The bands have covered parts of the outlines, so these are drawn again.
        p.Line(top, Ink, 5);
        p.Line(end, Ink, 5);
        if (Stars)
            p.Fill(Star(-10, -52, 9, 4, .3f), "#D6FFF8");
        Mark?.Invoke(p);
    }

    /// <summary>The box with its lock.</summary>
    private void Box(Painter p)
    {
        var side = Shade(Boards, .3f);
        p.Toy("M-82 -8L40 6V74L-82 52Z", Boards, 0, 5, 5, light: Light(Boards, .35f), detail: () =>
            p.Line("M-90 20L44 39M-90 40L44 60", Shade(Boards, .22f), 4));
        // With a rim of 0, Toy uses the plain colour instead of a light edge, which keeps this
        // side in shadow.
        p.Toy("M40 6L84 -16V44L40 74Z", side, 0, 0, 5, detail: () => p.Line("M36 42L90 10", Shade(side, .25f), 4));
        p.Toy("M-74 -7L-59 -5.4V56.2L-74 53.4Z", Bands, 0, 2.5f, 4, light: Light(Bands, .5f));
        p.Toy("M18 3.5L33 5.2V72.7L18 70Z", Bands, 0, 2.5f, 4, light: Light(Bands, .5f));
        p.Fill("M56 -2L68 -8V55L56 63Z", Shade(Bands, .3f), Ink, 4);
        if (Stars)
        {
            p.Fill(Star(-56, 14, 9, 4, .3f), "#D6FFF8");
            p.Fill(Star(6, 46, 8, 4, .3f), "#D6FFF8");
        }

        // The rim is repeated over the bands, but before the lock, which hangs across it.
        p.Line(Mouth, Ink, 5);
        p.Toy("M-36 -14L-6 -10.5V22C-10 34 -32 32 -36 20Z", Lock, 5, 3, 4.5f);
        p.Dot(-21, 4, 5, Ink);
        p.Line("M-21 4V15", Ink, 6);
    }

    /// <summary>The open lid and the inside of the chest. The goods and the box belong in front of it.</summary>
    private void Open(Painter p)
    {
        p.Toy("M-60 -32C-70 -90 -56 -108 -32 -110L74 -102C100 -100 104 -78 88 -16Z", Boards, 7, 5, 5);
        p.Fill("M-48 -32C-56 -78 -46 -90 -28 -91L66 -85C84 -84 86 -70 76 -22Z", Shade(Boards, .62f), Ink, 4);
        p.Line("M-28 -34L-32 -90M42 -34L38 -90", Shade(Bands, .35f), 9);
        // The dark opening covers the lower ends of the lid's bands, and its front edge follows
        // Mouth.
        p.Fill("M-82 -8L-52 -34L84 -16L40 6Z", "#2A1622", Ink, 5);
    }

    /// <summary>Coins and gems that fill an open chest to the brim.</summary>
    private static void Goods(Painter p)
    {
        // The glow is drawn before the clip so that it can spread beyond the opening.
        p.Glow(2, -34, 92, "#FFE27A", .85f, 66);
        using (p.Inside($"{Mouth}V-140H-82Z"))
        {
            // The rear coins come first, then the gems, then the nearer coins, so that each row
            // overlaps the one behind it.
            foreach (var (x, y, size) in new[] { (-55, -35, 28), (-33, -41, 30), (41, -39, 31), (64, -32, 27), (-7, -31, 33), (19, -30, 33) })
                p.Place(Treasures.Coin, x, y, size);
            p.Place(Treasures.Gem, -22, -48, 32);
            p.Place(Treasures.Gem, 34, -51, 34);
            foreach (var (x, y, size) in new[] { (-65, -24, 26), (-42, -25, 31), (45, -23, 29), (66, -20, 27), (-24, -17, 33), (2, -16, 34), (30, -12, 33), (-52, -13, 29), (54, -11, 28), (-68, -9, 26), (-38, -5, 30), (12, -4, 33), (40, -3, 30) })
                p.Place(Treasures.Coin, x, y, size);
        }
    }

    /// <summary>
    /// The last argument is the path of the highlight, not a colour.
    /// </summary>
    private void LidBand(Painter p, string band, string light)
    {
        p.Fill(band, Bands, Ink, 4);
        p.Line(light, Light(Bands, .6f), 3.5f);
    }

    private static void Bow(Painter p)
    {
        p.Toy("M-4 -82C-34 -108 -54 -84 -12 -74Z", Parchment, 3, 2, 4);
        p.Toy("M0 -82C26 -112 52 -92 10 -73Z", Parchment, 3, 2, 4);
        p.Toy(Circle(0, -76, 9), White, 2, 1, 4);
    }
}
