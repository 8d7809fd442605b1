using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;
using static Taloran.Art.Interface.Scenery.Nature;

namespace Taloran.Art.Interface.Scenery;

/// <summary>The meadow that the castle stands on. A wide window sees all of it, a narrow one the 750 in its middle.</summary>
public static class Landscape
{
    private const int Width = 1364;
    private const int Height = 1334;
    private const int Left = (750 - Width) / 2;
    private const int Right = Left + Width;

    private static readonly Tone Leaves = "#5E9E3E";
    private static readonly Tone Needles = "#4E9152";
    private static readonly Tone Blades = "#5E8E31";

    public static Picture Picture => new("meadow", Width, Height, p =>
    {
        using (p.At(-Left, 0))
        {
            Sky(p);
            Hills(p);
            Ground(p);
            Pond(p);
            Road(p);
            Growth(p);
        }
    });

    private static void Sky(Painter p)
    {
        p.Fall(Box(Left, 0, Width, 500), 0, 490, (0, "#62BDE9"), (.5f, "#B9E5EE"), (.8f, "#E3F2DC"), (1, "#FFF3CB"));
        p.Glow(70, 110, 330, "#FFF6C0", .95f);
        p.Rays(40, 80, 900, 26, "#FFFBE0", .22f, 3, .45f);
        foreach (var (x, y, scale) in new[] { (150, 214, 1), (612, 170, 1.15f), (430, 118, .62f), (710, 330, .8f), (40, 352, .7f), (-170, 150, 1.2f), (-250, 300, .7f), (880, 240, .9f), (1010, 130, 1.1f) })
            Cloud(p, x, y, scale, .9f);
    }

    private static void Hills(Painter p)
    {
        p.Fill(Ridge(700, (Left, 402), (-230, 352), (-130, 372), (-50, 420), (40, 380), (130, 350), (250, 414), (350, 350), (440, 344), (540, 408), (620, 352), (710, 352), (800, 400), (880, 345), (980, 356), (Right, 404)), "#A9CF93");
        p.Fill(Ridge(800, (Left, 446), (-200, 396), (-80, 430), (40, 412), (180, 404), (330, 450), (470, 404), (620, 398), (760, 440), (880, 398), (1000, 420), (Right, 448)), "#93C467");
        foreach (var (x, y, scale) in new[] { (34, 438, .5f), (70, 432, .42f), (700, 434, .5f), (664, 428, .42f), (560, 426, .36f), (190, 428, .36f), (-60, 440, .5f), (-100, 436, .4f), (-210, 428, .45f), (-180, 430, .36f), (830, 432, .46f), (870, 428, .38f), (990, 436, .5f), (1024, 440, .42f) })
            Fir(p, x, y, scale, "#6FAF5B");
    }

    private static void Ground(Painter p)
    {
        p.Fill($"M{Left} 478C-60 452 60 462 180 448C320 436 460 436 570 448C700 462 800 452 {Right} 478V{Height}H{Left}Z", "#8CBF4D");
        p.Fill($"M{Left} 690C-100 610 180 604 375 618C560 610 860 606 {Right} 680V{Height}H{Left}Z", "#82B545");
        foreach (var (x, y, width, height) in new[] { (-200, 560, 90, 16), (660, 520, 70, 11), (900, 570, 110, 18), (250, 720, 60, 12), (560, 760, 90, 16), (60, 820, 110, 18), (-180, 780, 120, 20), (930, 800, 130, 22), (330, 980, 160, 26), (700, 1040, 130, 24) })
            p.Oval(x, y, width, height, "#97C957", .6f);
    }

    private static void Pond(Painter p)
    {
        p.Fill("M-190 596C-150 548 110 530 168 588C176 640 -30 662 -110 650C-170 642 -206 628 -190 596Z", "#6C9E38");
        p.Fill("M-178 598C-140 558 100 542 156 590C160 630 -30 650 -106 640C-160 632 -190 622 -178 598Z", "#4FB7C8");
        p.Line("M-120 582C-60 562 70 560 124 584M-90 622q40 10 84 6M40 612q26 2 44 -4", "#BDEBF0", 5, .8f);
        foreach (var (x, y) in new[] { (-60, 600), (10, 626) })
        {
            p.Toy(Ellipse(x, y, 15, 6), "#7DB84A", 3, 1.5f, 2.6f);
            Flower(p, x + 4, y - 5, "#F9B4C8");
        }
    }

    private static void Road(Painter p)
    {
        p.Fill("M368 452C372 500 360 530 352 566C346 604 300 622 288 652C268 700 330 720 326 800C322 900 250 960 240 1340H560C560 1000 512 900 500 800C490 720 420 694 424 648C428 616 404 600 400 566C394 530 384 500 382 452Z", "#C9A467", "#A9834A", 8);
        p.Fill("M372 452C378 500 368 530 360 566C352 606 312 624 302 654C286 700 346 720 344 800C340 900 272 960 262 1340H538C538 1000 494 900 482 800C472 720 406 694 410 648C412 618 396 600 392 566C386 530 380 500 378 452Z", "#E2C68C");
        foreach (var (x, y, width, height) in new[] { (360, 640, 12, 5), (398, 690, 15, 6), (340, 668, 9, 4), (420, 742, 16, 6), (374, 600, 8, 3), (380, 830, 20, 7), (440, 900, 22, 8), (330, 960, 24, 8), (420, 1050, 26, 9) })
            p.Oval(x, y, width, height, "#CDAA6C");
    }

    private static void Growth(Painter p)
    {
        foreach (var (x, y) in new[] { (206, 470), (60, 700), (690, 690), (560, 700), (110, 520), (640, 560), (240, 690), (520, 640), (30, 660), (716, 610), (-40, 540), (-230, 680), (840, 540), (920, 700), (1010, 620), (140, 860), (620, 880), (-120, 900), (860, 920), (180, 1060), (640, 1120) })
            Tuft(p, x, y, Blades);
        foreach (var (x, y, scale) in new[] { (236, 590, .9f), (520, 596, .81f), (130, 676, .7f), (668, 588, .72f), (-210, 640, 1), (980, 560, .9f), (860, 760, 1.1f) })
            Rock(p, x, y, scale);
        Fence(p, 556, 638, 8);

        foreach (var (x, y, scale, fir) in new[]
        {
            (-90, 486, .6f, true), (-250, 500, .8f, false), (-200, 520, .9f, true), (900, 490, .7f, true), (940, 510, .85f, true), (1020, 520, .95f, false), (820, 500, .6f, false),
            (188, 486, .62f, true), (566, 486, .55f, true), (150, 500, .8f, false), (596, 504, .78f, false), (116, 512, .55f, true), (640, 520, .95f, true),
            (-150, 720, 1.2f, true), (-220, 760, 1.3f, false), (74, 655, .9f, false), (690, 680, .9f, false), (880, 700, 1.1f, true), (950, 740, 1.3f, true), (1020, 760, 1.2f, false),
            (-40, 900, 1.4f, true), (800, 940, 1.4f, false),
        })
        {
            if (fir)
                Fir(p, x, y, scale, Needles);
            else
                Tree(p, x, y, scale, Leaves);
        }

        foreach (var (x, y, colour) in new[] { (186, 652, White), (210, 668, "#FFE27A"), (548, 664, White), (574, 678, "#FF9076"), (722, 704, "#FFE27A"), (92, 690, White), (-30, 700, "#FF9076"), (-10, 716, White), (780, 640, White), (804, 656, "#FFE27A"), (150, 800, "#FFE27A"), (590, 830, White), (612, 846, "#FF9076") })
            Flower(p, x, y, colour);
    }
}
