/*
 * Paints the marshal as one figure that serves both the whole picture and the bust. It works from
 * back to front: torso, side hair, face, hat, then the scroll with the arms and hands over it.
 * Most shapes are mirrored about x = 100, so a change on one side usually needs its twin at 200 -
 * x.
 */
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.People;

/// <content>The old marshal who gives players tips.</content>
public sealed partial class Portraits
{
    public void Marshal()
    {
        Torso(side.Main, Parchment);
        p.Toy("M58 100C38 96 34 122 44 130C36 146 56 158 68 148L76 108ZM142 100C162 96 166 122 156 130C164 146 144 158 132 148L124 108Z", "#F4EFE6", 6, 3);
        p.Toy(Head(100, 102, 94, 86), Skin, 6, 3);
        Eyes(106, 20, 8, "#E9E2D4", brow: 19, lift: -1, weight: 7);
        Cheeks(124, 30);
        Laugh(100, 130, 13, 2);
        Nose(116);
        // The lenses sit 20 to either side of 100, matching the 20 given to Eyes. With a radius of
        // 16 their inner edges are at 96 and 104, where the bridge below begins and ends.
        foreach (var x in new[] { 80, 120 })
            p.Bar(Circle(x, 107, 16), Gold, 3.6f, 4.4f);
        p.Bar("M96 105Q100 101 104 105", Gold, 3, 4);
        p.Toy("M18 86C10 74 16 62 28 62C42 14 76 -6 100 -8C124 -6 158 14 172 62C184 62 190 74 182 86C164 96 152 76 100 74C48 76 36 96 18 86Z", side.Main, 9, 4.5f);
        Trim("M22 82C40 86 52 70 100 68C148 70 160 86 178 82", 6);
        p.Line("M44 48Q58 18 86 8", side.Light, 5, .8f);
        p.Toy(Circle(100, 38, 15), Parchment, 4, 2.5f, 3.5f);
        p.Fill(Star(100, 39, 10.5f), "#E39A1E");
        // The scroll comes before the sleeve and the hand at (159, 184), so that the fingers close
        // over it.
        using (p.At(160, 172, 1, 24))
        {
            p.Toy(Round(-10, -40, 20, 80, 9), Parchment, 5, 3, detail: () => p.Line("M-10 -6H10M-10 6H10", "#3F8FE8", 5));
            p.Oval(0, -34, 5, 3.5f, "#B98B54");
        }

        p.Toy("M138 152C156 150 166 162 168 176L148 184C146 176 142 170 134 168Z", side.Main, 4, 2, 3.5f);
        p.Toy("M62 152C44 150 34 164 31 180L52 187C54 178 58 172 66 168Z", side.Main, 4, 2, 3.5f);
        Hand(159, 184, Skin, 13.5f);
        Hand(41, 188, Skin, 13.5f);
        // The shoulder pieces come last to cover the upper ends of the sleeves.
        foreach (var x in new[] { 56, 144 })
        {
            p.Toy($"M{x - 17} 164C{x - 17} 148 {x + 17} 148 {x + 17} 164Z", Gold, 4, 2.5f, 3.5f);
            p.Bar($"M{x - 11} 165v8M{x} 165v9M{x + 11} 165v8", Gold, 3.4f, 3.6f);
        }
    }
}
