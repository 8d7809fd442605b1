/*
 * Paints the siege machines, towers and mining camp that the card table calls by method. They
 * share the painter and the side's colours held by the Portraits object, and work in a space about
 * 200 units wide whose grass ends at 280. Later calls cover earlier ones, so the order of
 * statements decides what stands in front. The card scales and crops the result, and Nugget is a
 * helper for the gold in Camp.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.People;

/// <content>Machines and buildings. They are shown whole, on a strip of grass.</content>
public sealed partial class Portraits
{
    public void Catapult()
    {
        p.Toy("M0 280V236C20 196 60 188 100 188C140 188 180 196 200 236V280Z", Grass, 6, 3);
        // The arm is drawn upright from its pivot at the origin and then leans 34 degrees to the
        // left. Its cup, 116 up, lands near (47, 54), which is why the stone below sits at (40,
        // 44). Changing the angle or pivot means moving the stone too.
        using (p.At(112, 150, 1, -34))
        {
            p.Toy(Round(-8, -118, 16, 128, 6), Oak, 5, 2.5f);
            p.Toy("M-26 -116C-24 -146 24 -146 26 -116C22 -100 -22 -100 -26 -116Z", Palette.Wood, 6, 3);
        }

        p.Toy(Circle(40, 44, 25), "#9C948A", 8, 4);
        p.Line("M30 34q5 -7 12 -7", "#D6CFC4", 4);
        p.Toy("M92 92H124L136 176H84Z", side.Main, 5, 3);
        p.Fill("M100 112L110 102L120 112V128L110 138L100 128Z", Gold, Ink, 3);
        p.Toy(Round(24, 150, 156, 24, 9), Oak, 6, 3);
        foreach (var x in new[] { 40, 100, 164 })
            p.Oval(x, 162, 3.4f, 3.4f, "#4A2E1C");
        // The spokes run from 18 to 9 units off the centre, so they stop at the edge of the hub,
        // whose radius is 9.
        foreach (var x in new[] { 54, 150 })
        {
            p.Toy(Circle(x, 182, 27), Palette.Wood, 7, 4);
            p.Toy(Circle(x, 182, 9), Steel, 3, 2, 3);
            p.Line($"M{x - 18} 182H{x - 9}M{x + 9} 182H{x + 18}M{x} 164V173M{x} 191V200", Shade(Palette.Wood, .5f), 4);
        }
    }

    public void Trebuchet()
    {
        // The ground has to reach past the lower edge of the card. At the card's scale of .53 and
        // offset of 4 + 25, 280 comes to about 177 in an image 172 high, so a smaller scale would
        // soon show a gap.
        p.Toy("M0 280V236C20 200 60 192 100 192C140 192 180 200 200 236V280Z", Grass, 6, 3);
        // The darker rear legs come before the beam and the front legs after it, so that the beam
        // swings between the two frames. The gold axle then hides the crossing at the top.
        p.Bar("M64 176L112 60L150 176", Shade(Oak, .22f), 12, 8);
        p.Bar("M10 138L160 40", "#C27C42", 11, 8);
        p.Line("M14 132L150 43", "#E3AC70", 3);
        p.Line("M14 138Q8 156 22 164", Ink, 5);
        p.Toy(Circle(28, 168, 17), "#9C948A", 6, 3);
        p.Toy("M136 16H192V66H136Z", side.Main, 7, 4, 4.5f);
        p.Bar("M136 32V16H152M176 16H192V32M192 50V66H176M152 66H136V50", Gold, 5.5f, 5.5f);
        p.Fill(Star(164, 42, 11), Gold);
        p.Bar("M48 178L106 62L134 178", Oak, 12, 8);
        p.Bar("M66 142H122", Oak, 8);
        p.Toy(Circle(107, 66, 11), Gold, 3, 2, 3.2f);
        p.Toy(Round(22, 172, 158, 20, 8), Oak, 6, 3);
        foreach (var x in new[] { 46, 154 })
        {
            p.Toy(Circle(x, 194, 21), Palette.Wood, 6, 3);
            p.Toy(Circle(x, 194, 7), Gold, 2, 1.5f, 3);
        }
    }

    public void Watchtower()
    {
        Tone stone = "#D8CFBF";
        p.Toy("M10 280V236C20 190 60 176 100 176C140 176 180 190 190 236V280Z", Grass, 6, 3);
        p.Toy("M64 196L70 104H130L136 196Q100 208 64 196Z", stone, 12, 4);
        foreach (var (x, y, width) in new[] { (78, 130, 16), (108, 122, 16), (74, 168, 18), (112, 182, 14) })
            p.Fill(Round(x, y, width, 8, 3), Shade(stone, .18f));
        p.Fill("M91 168V146C91 132 109 132 109 146V168Z", side.Dark, Ink, 3.2f);
        p.Toy("M54 112V84H146V112Q100 126 54 112Z", Oak, 7, 3);
        p.Line("M72 88V116M90 88V120M110 88V120M128 88V116", Shade(Oak, .4f), 3.5f);
        // The posts go up to 56 and the roof's lower edge starts at 62, so the roof, painted
        // later, hides their ends.
        foreach (var x in new[] { 60, 140 })
            p.Bar($"M{x} 86V56", Oak, 5, 6);
        p.Fill("M66 84V62H134V84Z", "#4A2E1C");
        p.Toy("M44 62Q84 24 100 -8Q116 24 156 62Q100 80 44 62Z", side.Main, 9, 4);
        p.Line("M74 52Q90 30 97 12", side.Light, 5, .8f);
        // This follows the lower curve of the roof with the same control point, 3 units short at
        // both ends. Reshape the two together.
        Trim("M47 62Q100 80 153 62", 5);
        p.Line("M100 -8V-30", Ink, 5);
        p.Toy("M102 -31L126 -24L102 -14Z", Gold, 2, 1, 3);
    }

    public void Ballista()
    {
        Tone stone = "#CFC6B6";
        p.Toy("M10 280V236C20 196 60 186 100 186C140 186 180 196 190 236V280Z", Grass, 6, 3);
        p.Toy("M48 200L56 110H144L152 200Q100 212 48 200Z", stone, 13, 4);
        foreach (var (x, y, width) in new[] { (66, 146, 18), (120, 150, 18), (62, 180, 20), (116, 186, 20) })
            p.Fill(Round(x, y, width, 8, 3), Shade(stone, .18f));
        p.Toy("M84 128H116V172L100 184L84 172Z", side.Main, 4, 2.5f, 3.2f);
        p.Fill(Star(100, 152, 11), Gold);
        // The wall's top edge alternates between 88 and 98, which makes four raised blocks with
        // three gaps.
        p.Toy("M42 122V88H58V98H76V88H94V98H106V88H124V98H142V88H158V122Q100 134 42 122Z", stone, 8, 4);
        p.Bar("M16 74Q24 28 100 26Q176 28 184 74", Oak, 11, 8);
        p.Line("M20 66Q30 32 98 28", "#D9A566", 3);
        // The string ends where the bow ends, at (16, 74) and (184, 74), and the gold caps cover
        // the joints. Its middle at (100, 88) disappears behind the stock, which is drawn next.
        p.Bar("M16 74L100 88L184 74", "#F3EBD8", 2.6f, 3.4f);
        p.Toy("M88 96V20H112V96Z", Oak, 5, 2.5f);
        p.Bar("M100 86V-8", "#E9D9B8", 5);
        p.Toy("M100 -34L116 -4H84Z", Iron, 4, 2, 3.5f);
        p.Toy(Round(82, 22, 36, 13, 5), Gold, 3, 2, 3.2f);
        p.Toy(Circle(16, 75, 8), Gold, 2, 1, 3);
        p.Toy(Circle(184, 75, 8), Gold, 2, 1, 3);
    }

    public void Camp()
    {
        Tone rock = "#B4ABA0";
        Tone beam = "#B67B45";
        p.Toy("M2 280V236C14 198 58 188 100 188C142 188 186 198 198 236V280Z", Grass, 6, 3);
        p.Toy("M24 200C14 158 30 112 58 96C64 62 98 44 122 56C152 58 160 84 164 104C184 124 190 168 180 200Q100 216 24 200Z", rock, 13, 5);
        p.Line("M58 96L72 112L62 128M122 56L112 74M164 104L150 112", Shade(rock, .45f), 4);
        foreach (var (x, y, width) in new[] { (38, 150, 16), (154, 150, 16), (140, 82, 14) })
            p.Fill(Round(x, y, width, 8, 3), Shade(rock, .2f));
        p.Toy("M56 96C60 60 94 42 122 54C142 54 156 70 160 86C146 92 140 80 130 86C122 74 108 86 98 80C88 88 80 80 74 92C68 98 62 98 56 96Z", "#7DB84A", 5, 3, 3.2f);
        p.Bar("M158 72V6", beam, 4.5f, 5.5f);
        p.Toy("M161 4C176 -3 184 12 200 4L194 18L200 30C184 37 176 23 161 30Z", side.Main, 4, 2, 3.5f);
        p.Fill("M64 204V136C64 108 136 108 136 136V204Z", "#33202A", Ink, 3.5f);
        // The light lies over the dark entrance but under the posts and lintel, so the timber
        // keeps its full colour.
        p.Glow(100, 172, 48, "#FFC93C", .55f);
        foreach (var x in new[] { 62, 138 })
        {
            p.Bar($"M{x} 204V122", beam, 11, 8);
            p.Line($"M{x - 3} 200V126", "#DDA566", 2.5f);
        }

        p.Toy(Round(42, 102, 116, 22, 7), beam, 6, 3);
        p.Line("M52 109H146", "#DDA566", 2.5f);
        p.Toy("M84 94H116V118L100 130L84 118Z", side.Main, 4, 2.5f, 3.5f);
        p.Fill(Star(100, 109, 10), Gold);
        // The heap is painted before the cart, whose front starts at 170 and hides the lower
        // halves of the nuggets. The three at the end of the method lie on the ground and are
        // painted after it.
        foreach (var (x, y, r, a) in new[] { (76, 160, 15, 10), (100, 150, 18, -12), (125, 160, 15, 30), (88, 170, 14, 60), (113, 170, 15, -30) })
            Nugget(x, y, r, a);
        p.Toy("M54 170H146L136 206H64Z", Palette.Wood, 7, 4);
        p.Bar("M53 171H147", Iron, 6, 6);
        foreach (var x in new[] { 76, 124 })
        {
            p.Toy(Circle(x, 208, 15), Iron, 5, 3);
            p.Toy(Circle(x, 208, 5), Gold, 1.5f, 1, 2.6f);
        }

        Nugget(28, 204, 14, 20);
        Nugget(172, 206, 16, -20);
        Nugget(154, 212, 10, 50);
    }

    /// <summary>
    /// Draws a lump of gold around (x, y), turned by the given degrees. The shape is about 10 units
    /// from centre to edge, so size is roughly its radius and has to be above zero because it is
    /// also a divisor.
    /// </summary>
    private void Nugget(float x, float y, float size, float turn)
    {
        using (p.At(x, y, size / 10, turn))
        using (p.ThinLines(10 / size))
        {
            p.Toy("M-10 -3L-4 -10L6 -9L11 -1L7 8L-5 9Z", Gold, 3.5f, 2, 3.2f);
            p.Line("M-4 -5l5 -1.5", "#FFF7D0", 2.4f);
        }
    }
}
