/*
 * Builds small parts for the interface, most of them a single shape with an outline. Pictures
 * holds the simple ones as lambdas and repeats some for each burst colour or rarity. Toast and
 * Bubble make the shapes that need several layers, while the switches borrow Panels.Recess and the
 * knob borrows a Block.
 */
using Taloran.Art.Atlases;
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>Small parts: badges, bursts, switches, toasts and speech bubbles.</summary>
public static class Marks
{
    private static readonly (string Name, Tone Colour)[] Bursts = [("red", "#E5382C"), ("gold", Gold), ("parchment", Parchment)];

    /// <summary>
    /// Where a part has borders, they cover its round ends or corners. The tag's radius is 27 * .7
    /// = 18.9, just within its borders of 19 and 20.
    /// </summary>
    public static IEnumerable<Picture> Pictures =>
    [
        new("badge_red", 38, 38, p => p.Toy(Round(2, 2, 34, 34, 17), "#E5382C", 3, 2), new Borders(18, 0, 18, 0)),
        new("badge_green", 38, 38, p => p.Toy(Round(2, 2, 34, 34, 17), "#4FB03A", 3, 2), new Borders(18, 0, 18, 0)),
        .. Bursts.Select(b => new Picture($"burst_{b.Name}", 88, 88, p => p.Toy(Star(44, 44, 41, 14, .81f), b.Colour, 4, 2.5f, 4))),
        new("position", 48, 48, p => p.Toy(Circle(24, 24, 22), "#EBD7AC", 4, 2.5f)),
        new("position_1", 48, 48, p => p.Toy(Circle(24, 24, 22), "#FFD75A", 4, 2.5f)),
        new("position_2", 48, 48, p => p.Toy(Circle(24, 24, 22), "#D5DEE6", 4, 2.5f)),
        new("position_3", 48, 48, p => p.Toy(Circle(24, 24, 22), "#E9A869", 4, 2.5f)),
        .. from rarity in Rarity.All select new Picture($"pill_{rarity.Name}", 60, 38, p => p.Toy(Round(2, 2, 56, 34, 17), rarity.Colour, 4, 2), new Borders(24, 0, 24, 0)),
        .. from rarity in Rarity.All select new Picture($"board_{rarity.Name}", 60, 62, p => p.Toy(Round(2, 2, 56, 58, 14), rarity.Colour, 7, 2), new Borders(20, 0, 20, 0)),
        new("switch_on", 112, 54, p => Panels.Recess(p, 112, 54, 27, Green, 4)),
        new("switch_off", 112, 54, p => Panels.Recess(p, 112, 54, 27, "#7B766E", 4)),
        new("switch_knob", 56, 58, p => Block.Parchment.Draw(p, 0, 0, 56, 58, 28, 6, glint: 0)),
        Toast("toast", "#33271F"),
        Toast("toast_error", "#B3321F"),
        new("tag", 40, 54, p => p.Fill(Round(0, 0, 40, 54, 27 * .7f), "#0E1428", .6f), new Borders(19, 20, 19, 20)),
        new("bubble", 142, 150, p => Bubble(p, 150, 0), new Borders(86, 112, 50, 34)),
        new("balloon", 142, 90, p => Bubble(p, 90, 38), new Borders(86, 0, 50, 0)),
    ];

    private static Picture Toast(string name, Tone colour) =>
        new(name, 76, 62, p =>
        {
            p.Fill(Round(0, 0, 76, 62, 31), Ink);
            p.Fill(Round(4, 4, 68, 54, 27), colour);
            // The highlight runs from 30 to 46 and so spans the whole middle between the borders,
            // 34 to 42. It grows with the toast.
            p.Line("M30 8H46", White, 3, .25f);
        }, new Borders(34, 0, 34, 0));

    /// <summary>A speech bubble with a tail that points left.</summary>
    /// <param name="rise">How far the tail is above its usual position.</param>
    private static void Bubble(Painter p, float height, float rise)
    {
        const float left = 48;
        // A larger rise moves the whole tail up. At 0 it spans 62 to 106, too low for the balloon
        // of height 90; at 38 it spans 24 to 68.
        var tail = $"M56 {62 - rise}Q28 {66 - rise} 5 {92 - rise}Q30 {104 - rise} 56 {106 - rise}Z";
        var body = Round(left + 4.5f, 4.5f, 85, height - 9, 30);
        p.Line(body, Ink, 9);
        // The order joins tail and body. Both outlines come first, then the body's fill hides the
        // tail's outline inside it. The last fill of the tail, up to 56, covers the body's left
        // outline, which would otherwise separate the two.
        p.Fill(tail, Ink, Ink, 9);
        p.Fill(body, Shade(Parchment, .22f));
        p.Fill(Round(left + 4.5f, 4.5f, 85, height - 17, 30), Parchment);
        p.Fill(tail, Parchment);
        p.Line("M84 9H102", White, 5, .9f);
    }
}
