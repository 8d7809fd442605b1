using System.Numerics;
using Engine.Graphics;

namespace Engine.Interface;

/// <summary>Dims its area except for holes, which can be moved and sized at any time.</summary>
public sealed class Veil : Graphic
{
    /// <summary>Images below this object that show what remains of the veil around a hole; they take its colour. They should not overlap.</summary>
    public IReadOnlyList<Image> Holes { get; set; } = [];

    internal override void Draw(in Pen pen) => Draw(pen, Rectangle.Bounds, 0);

    /// <summary>Fills a part of the screen, out of which the holes before an index have been cut already.</summary>
    private void Draw(in Pen pen, in Box part, int index)
    {
        if (part.Empty)
            return;
        while (index < Holes.Count && !Holes[index].Running)
            index++;
        if (index == Holes.Count)
        {
            pen.List.Fill(part, DrawList.Pack(Color, pen.Opacity));
            return;
        }
        (Holes[index].Color, Holes[index].Seamless) = (Color, true);
        var hole = part.Intersect(Holes[index].Rectangle.Bounds);
        if (hole.Empty)
        {
            Draw(pen, part, index + 1);
            return;
        }
        Draw(pen, part with { Max = part.Max with { Y = hole.Min.Y } }, index + 1);
        Draw(pen, part with { Min = part.Min with { Y = hole.Max.Y } }, index + 1);
        Draw(pen, new Box(new Vector2(part.Min.X, hole.Min.Y), new Vector2(hole.Min.X, hole.Max.Y)), index + 1);
        Draw(pen, new Box(new Vector2(hole.Max.X, hole.Min.Y), new Vector2(part.Max.X, hole.Max.Y)), index + 1);
    }
}
