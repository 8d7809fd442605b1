using Taloran.Art.Interface.Drawing;

namespace Taloran.Art.Battle.Field;

/// <summary>Flowers, leaves and crystals that are scattered over the ground. Each is drawn at the origin.</summary>
public static class Blossoms
{
    public static void Flower(Painter p, Tone petal, Tone stem)
    {
        p.Line("M0 0v-8", stem, 3);
        foreach (var (right, down) in new[] { (-3.8f, 0f), (3.8f, 0f), (0f, -3.6f), (0f, 3.6f) })
            p.Oval(right, down - 10, 4.6f, 4.2f, stem.Mix("#20301A", .35f));
        foreach (var (right, down) in new[] { (-3.8f, 0f), (3.8f, 0f), (0f, -3.6f), (0f, 3.6f) })
            p.Oval(right, down - 10, 3.3f, 2.9f, petal);
        p.Oval(0, -10, 2.5f, 2.2f, "#F2A13A");
    }

    public static void Leaf(Painter p, Tone colour, Tone stem)
    {
        // Leaves of different colours point in different directions.
        using (p.At(0, 0, 1, colour.Green * 7))
            p.Fill("M-7 0Q-2 -6 7 0Q-2 6 -7 0Z", colour, colour.Mix("#4A2410", .6f), 1.6f);
    }

    public static void Crystal(Painter p, Tone light, Tone shade)
    {
        p.Oval(0, 1.5f, 8, 4.5f, shade, .55f);
        p.Oval(0, -1, 8, 4.5f, light);
    }
}
