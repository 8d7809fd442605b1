using System.Numerics;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Figures;

/// <summary>Weapons, armour and clothes, most of them shared by several troops.</summary>
public static class Gear
{
    public static void AddSword(this Model model, Frame hand, float length)
    {
        model.Add(hand, DarkLeather).Limb(new(0, -.07f, 0), new(0, .08f, 0), .026f, .026f).In(Gold).Ball(new(0, -.09f, 0), .038f);
        model.Add(hand, Gold).Box(new(0, .095f, 0), new(.115f, .028f, .036f), .02f);
        model.Add(hand, Steel).Plate(new(0, .10f, 0), Outline.Of(-.06f, 0, .06f, 0, .074f, length * .72f, 0, length, -.074f, length * .72f), .026f, .012f);
    }

    public static void AddRoundShield(this Model model, Frame hand, float radius)
    {
        model.Add(hand, Steel).Drum(new(0, .05f, 0), radius, radius, .026f, .018f);
        model.Add(hand, Team).Ellipsoid(new(0, .055f, 0), new(radius * .84f, .062f, radius * .84f));
        model.Add(hand, Gold).Ellipsoid(new(0, .11f, 0), new(radius * .33f, .045f, radius * .33f));
    }

    /// <param name="lift">Degrees by which the wind lifts the cape.</param>
    public static void AddCape(this Model model, Frame hips, float width, float length, float lift)
    {
        var outline = Outline.Of(-width, .02f, width, .02f, width * 1.45f, -length * .85f, width * .8f, -length, 0, -length * 1.06f, -width * .8f, -length, -width * 1.45f, -length * .85f);
        model.Add(hips.At(new(0, .26f, -.15f), Turn.X(lift)), Team).Plate(default, outline, .024f, .018f, null, -.75f);
    }

    /// <param name="opening">Half the width of the opening for the face.</param>
    public static void AddHelmet(this Model model, Frame head, Material metal, Material rim, float opening = .19f)
    {
        model.Add(head, metal).Ellipsoid(new(0, .022f, -.012f), new(.262f, .25f, .25f)).Subtract(hole => hole
            .Box(new(0, -.13f, .21f), new(opening, .20f, .25f), .07f)
            .Box(new(0, -.36f, 0), new(.4f, .2f, .4f), .01f));
        model.Add(head, rim).Ring(new(0, .075f, -.005f), .252f, .026f);
    }

    /// <summary>A thick crest from the forehead to the neck.</summary>
    public static void AddCrest(this Model model, Frame head)
    {
        model.Add(head, Team).Blend(.05f, crest =>
        {
            for (var i = 0; i < 10; i++)
            {
                var (sine, cosine) = MathF.SinCos((-42 + i * 18) * MathF.PI / 180);
                crest.Ball(new(0, .02f + cosine * .275f, -sine * .275f), .048f + .042f * MathF.Sin(MathF.PI * (i + .6f) / 10.5f));
            }
        });
    }

    public static void AddTabard(this Model model, Frame hips, Vector3 half, float height) =>
        model.Add(hips, Team).Box(new(0, height, .005f), half, .05f);

    public static void AddScarf(this Model model, Frame hips, Material cloth) =>
        model.Add(hips, cloth).Ring(new(0, .285f, 0), .13f, .054f);
}
