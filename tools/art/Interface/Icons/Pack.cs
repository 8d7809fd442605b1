using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Icons;

/// <summary>Coins and gems for sale: a handful, a pouch, a crate. Each is 100 wide and stands 44 below the origin.</summary>
public sealed record Pack(string Name, Action<Painter> Piece, Tone Cloth, Tone Seal, Tone Star, Tone Straps)
{
    private static readonly Pack[] All =
    [
        new("coins", Treasures.Coin, "#C98F52", Gold, "#C97A14", Steel),
        new("gems", Treasures.Gem, "#7B55C7", "#E7C4FF", "#7A2CC2", Gold),
    ];

    public static IEnumerable<Picture> Pictures => All.SelectMany(pack => new[]
    {
        Picture.Centred($"{pack.Name}_handful", 120, 120, pack.Handful),
        Picture.Centred($"{pack.Name}_pouch", 120, 120, pack.Pouch),
        Picture.Centred($"{pack.Name}_crate", 120, 120, pack.Crate),
    });

    private void Handful(Painter p) => Heap(p, (-26, 20, 46, -8), (26, 22, 46, 10), (0, -6, 50, 0), (2, 28, 50, 4));

    private void Pouch(Painter p)
    {
        Heap(p, (-20, -26, 36, -14), (20, -26, 36, 14), (0, -34, 40, 0), (-4, -20, 36, 0));
        p.Toy("M-28 -14C-44 0 -50 20 -42 36C-30 50 30 50 42 36C50 20 44 0 28 -14Z", Cloth, 8, 4, 6);
        p.Bar("M-31 -15Q0 0 31 -15", Parchment, 6.5f, 7.5f);
        p.Toy(Circle(0, 20, 15), Seal, 4, 2.5f, 5);
        p.Fill(Shapes.Star(0, 21, 8), Star);
        Heap(p, (-40, 40, 24, 0), (42, 40, 26, 0));
    }

    private void Crate(Painter p)
    {
        Tone wood = "#B9793F";
        Heap(p, (-30, -20, 38, -10), (30, -20, 38, 10), (-10, -32, 42, -6), (14, -30, 42, 8), (0, -14, 40, 0), (-24, -6, 36, 0), (24, -6, 36, 0));
        p.Toy("M-48 -4H48L42 44H-42Z", wood, 8, 4, 6);
        p.Line("M-45 14H45M-43 30H43", Shade(wood, .35f), 4.5f);
        p.Bar("M-34 -3L-30.6 43M34 -3L30.6 43", Straps, 8, 9);
        Heap(p, (-46, 42, 26, 0), (48, 40, 28, 0));
    }

    private void Heap(Painter p, params (float X, float Y, float Size, float Turn)[] pieces)
    {
        foreach (var (x, y, size, turn) in pieces)
            p.Place(Piece, x, y, size, turn);
    }
}
