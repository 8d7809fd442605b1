using System.Numerics;
using Engine.Graphics;

namespace Engine.Interface;

/// <summary>
/// A spotlight overlay that dims its area except for holes with soft edges. The holes can move and change their size at any time.
/// </summary>
public sealed class Veil : Graphic
{
    // The number of line segments in each rounded corner.
    private const int Steps = 12;

    /// <summary>The holes, which can be anywhere on the screen but must not overlap.</summary>
    public IReadOnlyList<Hole> Holes { get; set; } = [];

    internal override void Draw(in Pen pen) => Draw(pen.List, Rectangle.Bounds, 0, pen.Pack(Color));

    /// <summary>Fills a part of the veil. The holes before the given index have already been cut out.</summary>
    private void Draw(DrawList drawList, in Box part, int index, uint color)
    {
        if (part.Empty)
            return;
        while (index < Holes.Count && !Holes[index].Running)
            index++;
        if (index == Holes.Count)
        {
            drawList.Fill(part, color);
            return;
        }
        var hole = Holes[index];
        var bounds = hole.Rectangle.Bounds;
        var soft = new Vector2(hole.Softness * Host.Display.Scale);
        var around = new Box(bounds.Min - soft, bounds.Max + soft);
        var cut = part.Intersect(around);
        if (cut.Empty)
        {
            Draw(drawList, part, index + 1, color);
            return;
        }
        Draw(drawList, part with { Max = part.Max with { Y = cut.Min.Y } }, index + 1, color);
        Draw(drawList, part with { Min = part.Min with { Y = cut.Max.Y } }, index + 1, color);
        Draw(drawList, new Box(new Vector2(part.Min.X, cut.Min.Y), new Vector2(cut.Min.X, cut.Max.Y)), index + 1, color);
        Draw(drawList, new Box(new Vector2(cut.Max.X, cut.Min.Y), new Vector2(part.Max.X, cut.Max.Y)), index + 1, color);
        DrawRim(drawList, bounds, soft, Vector2.Min(bounds.Size / 2, new Vector2(hole.Corner * Host.Display.Scale)), color);
    }

    /// <summary>Draws the space between a hole with round corners and the axis-aligned box around it.</summary>
    private static void DrawRim(DrawList drawList, in Box hole, Vector2 soft, Vector2 corner, uint color)
    {
        var (inner, outer) = (Vector2.Zero, Vector2.Zero);
        for (var i = 0; i <= 4 * (Steps + 1); i++)
        {
            var (quarter, step) = (i / (Steps + 1) % 4, i % (Steps + 1));
            var side = new Vector2(quarter is 0 or 3 ? 1 : -1, quarter < 2 ? 1 : -1);
            var (sin, cos) = MathF.SinCos((quarter + (float)step / Steps) * MathF.PI / 2);
            var middle = hole.Centre + side * (hole.Size / 2 - corner);
            var direction = new Vector2(cos, sin);
            var (nextInner, nextOuter) = (middle + corner * direction, middle + (corner + soft) * direction);
            if (i > 0)
                drawList.Add([inner, outer, nextInner, nextOuter], [0, color, 0, color]);
            if (step > 0)
            {
                var end = hole.Centre + side * (hole.Size / 2 + soft);
                drawList.Add([outer, nextOuter, end, end], [color, color, color, color]);
            }
            (inner, outer) = (nextInner, nextOuter);
        }
    }
}
