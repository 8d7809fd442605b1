/*
 * Builds the round sign and offers two shapes for emblems on it. Add creates the disc and returns
 * a frame just in front of it, in which the caller draws. AddBlade adds a finished dagger, and
 * AddArc appends a curved rope to an existing part.
 */
using System.Numerics;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>The round sign that shows which troop a barracks trains.</summary>
public static class Emblem
{
    /// <summary>Adds the sign. Returns the frame for the emblem on it.</summary>
    public static Frame Add(Model model, Frame sign)
    {
        model.Add(sign, Gold).Drum(default, .30f, .30f, .035f, .02f, Turn.X(90));
        model.Add(sign, Cream).Drum(new(0, 0, .012f), .258f, .258f, .035f, .012f, Turn.X(90));
        // The cream disc ends at z .047, so the emblem starts .008 in front of it and does not
        // sink in.
        return sign.At(new(0, 0, .055f), null, 1.38f);
    }

    public static void AddBlade(Model model, Frame frame) =>
        model.Add(frame, Steel).Plate(default, Outline.Of(-.032f, -.06f, .032f, -.06f, .036f, .10f, 0, .165f, -.036f, .10f), .02f, .008f)
            .In(TeamDark).Box(new(0, -.075f, 0), new(.07f, .018f, .025f), .01f).Box(new(0, -.12f, 0), new(.018f, .045f, .02f), .01f);

    /// <summary>
    /// Angles are in degrees, with 0 at +x and 90 at +y. Width and height are radii. From 0 to 180,
    /// the nine points are 22.5 degrees apart and the fifth is the top.
    /// </summary>
    public static void AddArc(Part part, Vector3 center, float width, float height, float from, float to, float thickness)
    {
        const int Pieces = 8;
        Span<Vector3> points = stackalloc Vector3[Pieces + 1];
        for (var i = 0; i <= Pieces; i++)
        {
            var (sine, cosine) = MathF.SinCos(float.Lerp(from, to, (float)i / Pieces) * MathF.PI / 180);
            points[i] = center + new Vector3(width * cosine, height * sine, 0);
        }

        part.Rope(thickness, thickness, points);
    }
}
