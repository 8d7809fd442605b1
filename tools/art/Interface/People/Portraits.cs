/*
 * Supplies the parts from which figures are put together: a head outline, facial features, a body,
 * hands and trimmings. Apart from Head, which only returns a path for its caller to paint, the
 * helpers paint straight onto the constructor's painter. They keep nothing between calls, so a
 * later call covers an earlier one and a figure has to be built from back to front. Eyes, cheeks,
 * nose and body are laid out around x 100, the middle of the box.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.People;

/// <summary>Draws people, machines and buildings in a box of about 200 by 230.</summary>
/// <param name="side">The colours of clothes, roofs and flags.</param>
/// <param name="standing">Whether people are shown as whole figures, instead of head and shoulders.</param>
public sealed partial class Portraits(Painter p, Livery side, bool standing = false)
{
    private static readonly Tone Skin = "#F6C293";
    private static readonly Tone Tan = "#E0A06C";
    private static readonly Tone Umber = "#5A3320";
    private static readonly Tone Oak = "#A8693A";
    private static readonly Tone Grass = "#8CBF4D";
    private static readonly Tone Mail = "#9EABBA";
    private static readonly Tone Armour = "#A7B3C0";

    /// <summary>
    /// The upper curve stops short of its control points. With y 100 and height 100 these lie at
    /// 38, but the top of the skull comes to about 52 and the chin to 152, so the head is about as
    /// tall as the height says.
    /// </summary>
    private static string Head(float x, float y, float width, float height) =>
        $"M{x - width / 2} {y - 6}C{x - width / 2} {y - height * .62f} {x + width / 2} {y - height * .62f} {x + width / 2} {y - 6}" +
        $"C{x + width / 2} {y + height * .36f} {x + width * .27f} {y + height * .52f} {x} {y + height * .52f}" +
        $"C{x - width * .27f} {y + height * .52f} {x - width / 2} {y + height * .36f} {x - width / 2} {y - 6}Z";

    /// <param name="brow">The distance of the eyebrows from the eyes.</param>
    /// <param name="lift">How far the inner ends of the eyebrows are raised.</param>
    private void Eyes(float y, float gap, float height, Tone hair, float brow = 17, float lift = 0, float weight = 6, float look = 0)
    {
        foreach (var direction in new[] { -1, 1 })
        {
            var x = 100 + direction * gap;
            p.Oval(x + look, y, 6.5f, height, Ink);
            p.Oval(x - 2 + look, y - 3.5f, 2.5f, 3, White);
            // The direction swaps the signs, so a positive lift raises the inner end of each
            // eyebrow and lowers the outer end by as much. The eyebrows ignore look, which moves
            // only the pupils and their highlights.
            p.Line($"M{x - 9} {y - brow - direction * lift}Q{x} {y - brow - 5} {x + 9} {y - brow + direction * lift}", hair, weight);
        }
    }

    private void Cheeks(float y, float gap)
    {
        foreach (var x in new[] { 100 - gap, 100 + gap })
            p.Oval(x, y, 8, 5.5f, "#E8735A", .45f);
    }

    /// <summary>
    /// The tilt raises only the right corner: with y 150 and tilt 4 the mouth runs from 150 to 146.
    /// </summary>
    private void Smile(float x, float y, float width, float tilt = 0) =>
        p.Line($"M{x - width} {y}Q{x} {y + 9} {x + width} {y - tilt}", Ink, 4);

    private void Laugh(float x, float y, float width, float tilt)
    {
        p.Fill($"M{x - width} {y - 3}Q{x} {y + 1} {x + width} {y - 3 - tilt}Q{x + width * .7f} {y + 13} {x} {y + 13}Q{x - width * .7f} {y + 13} {x - width} {y - 3}Z", "#7A2A24", Ink, 3);
        // The teeth lie over the mouth, 3 units in from its corners. The tilt moves only their
        // upper right corner.
        p.Fill($"M{x - width + 3} {y - 1}Q{x} {y + 3} {x + width - 3} {y - 1 - tilt}L{x + width - 5} {y + 4}Q{x} {y + 7} {x - width + 5} {y + 4}Z", White);
    }

    private void Nose(float y)
    {
        p.Oval(101, y, 7, 5.5f, Shade(Tan, .22f));
        p.Oval(99, y - 1.5f, 4.5f, 3.2f, Light(Tan, .25f));
    }

    private void Torso(Tone coat, Tone? collar = null)
    {
        // Both bodies begin near y 140, so the same collar fits either. It must follow the body,
        // which would otherwise cover it.
        if (standing)
            WholeBody(coat);
        else
            p.Toy("M38 230C36 172 56 146 100 142C144 146 164 172 162 230Z", coat, 6, 3);

        if (collar is { } cloth)
            p.Toy("M70 146Q100 168 130 146L134 158Q100 184 66 158Z", cloth, 4, 2);
    }

    private void WholeBody(Tone coat)
    {
        // The legs come before the coat so that its hem hides their upper ends.
        foreach (var x in new[] { 80, 120 })
        {
            p.Toy(Box(x - 13, 194, 26, 28), "#5B4632", 4, 2);
            p.Toy($"M{x - 17} 234C{x - 18} 214 {x - 8} 212 {x} 212C{x + 10} 212 {x + 17} 216 {x + 17} 234Z", Palette.Wood, 4, 2);
        }

        p.Toy("M100 138C72 138 62 152 58 174L52 206Q100 222 148 206L142 174C138 152 128 138 100 138Z", coat, 6, 3);
        p.Bar("M55 190Q100 204 145 190", Palette.Wood, 6, 6);
        // The belt sags to y 197 in the middle, halfway to its control point at 204, and that is
        // also the centre of the buckle.
        p.Toy(Round(91, 190, 18, 14, 4), Gold, 2, 1, 3);
    }

    private void Hand(float x, float y, Tone skin, float radius = 13)
    {
        p.Toy(Ellipse(x, y, radius, radius * .92f), skin, 4, 2);
        p.Line($"M{x - 4} {y - radius * .5f}v{radius * .5f}M{x + 3} {y - radius * .5f}v{radius * .5f}", Shade(skin, .45f), 2);
    }

    /// <summary>Draws a gold band along an edge.</summary>
    private void Trim(string edge, float width)
    {
        p.Bar(edge, Gold, width, 6);
        using (p.At(0, -1.4f))
            p.Line(edge, "#FFF0B0", 1.6f, .8f);
    }

    private void Tuft(float x, float y, float radius) => p.Toy(Circle(x, y, radius), side.Main, radius * .35f, radius * .18f, 3.2f);
}
