using System.Numerics;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>The round sign that tells which troop a barracks trains.</summary>
public static class Emblem
{
    public static void Add(Model model, Frame sign, string troop)
    {
        model.Add(sign, Gold).Drum(default, .30f, .30f, .035f, .02f, Turn.X(90));
        model.Add(sign, Cream).Drum(new(0, 0, .012f), .258f, .258f, .035f, .012f, Turn.X(90));
        var face = sign.At(new(0, 0, .055f), null, 1.38f);
        switch (troop)
        {
            case "swordsman":
                AddBlade(model, face.At(default, Turn.Z(38)));
                AddBlade(model, face.At(default, Turn.Z(-38)));
                break;
            case "archer":
                AddArc(model.Add(face, DarkWood), new(-.09f, 0, 0), .15f, .165f, -62, 62, .026f);
                model.Add(face, TeamDark).Limb(new(-.15f, 0, .01f), new(.10f, 0, .01f), .017f, .017f).Limb(new(.10f, 0, .01f), new(.175f, 0, .01f), .05f, .006f);
                break;
            case "spearman":
                var spear = face.At(default, Turn.Z(-40));
                model.Add(spear, DarkWood).Limb(new(0, -.17f, 0), new(0, .08f, 0), .02f, .02f);
                model.Add(spear, TeamDark).Plate(new(0, .05f, .01f), Outline.Of(-.05f, 0, .05f, 0, 0, .13f), .02f, .008f);
                break;
            case "outrider":
                AddArc(model.Add(face, TeamDark), new(0, .01f, 0), .11f, .12f, -55, 235, .034f);
                break;
            case "shieldbearer":
                model.Add(face, Team).Plate(default, Outline.Of(-.12f, .12f, .12f, .12f, .12f, -.02f, 0, -.16f, -.12f, -.02f), .022f, .012f);
                model.Add(face, Cream).Box(new(0, 0, .02f), new(.022f, .11f, .015f), .008f).Box(new(0, .03f, .02f), new(.09f, .022f, .015f), .008f);
                break;
            case "catapult":
                model.Add(face, DarkWood).Ring(default, .115f, .03f, Turn.X(90)).Box(default, new(.11f, .018f, .018f), .008f).Box(default, new(.018f, .11f, .018f), .008f);
                model.Add(face, TeamDark).Ball(default, .04f);
                break;
            case "trebuchet":
                model.Add(face, DarkWood).Limb(new(-.13f, -.13f, 0), new(0, .08f, 0), .022f, .02f).Limb(new(.13f, -.13f, 0), new(0, .08f, 0), .022f, .02f);
                model.Add(face, Wood).Limb(new(-.15f, .0f, .02f), new(.11f, .14f, .02f), .018f, .024f);
                model.Add(face, Team).Box(new(.12f, .07f, .03f), new(.045f, .05f, .02f), .012f);
                break;
            case "sapper":
                model.Add(face, Bomb).Ball(new(-.02f, -.03f, 0), .11f);
                model.Add(face, Rope).Limb(new(.05f, .06f, 0), new(.11f, .13f, 0), .018f, .018f);
                model.Add(face, Spark).Ball(new(.12f, .145f, 0), .035f);
                break;
            case "champion":
                model.Add(face, Gold).Plate(default, Outline.Of(-.14f, -.10f, .14f, -.10f, .16f, .09f, .07f, 0, 0, .13f, -.07f, 0, -.16f, .09f), .022f, .012f);
                break;
            default:
                throw new ArgumentException($"There is no sign for {troop}.");
        }
    }

    private static void AddBlade(Model model, Frame frame) =>
        model.Add(frame, Steel).Plate(default, Outline.Of(-.032f, -.06f, .032f, -.06f, .036f, .10f, 0, .165f, -.036f, .10f), .02f, .008f)
            .In(TeamDark).Box(new(0, -.075f, 0), new(.07f, .018f, .025f), .01f).Box(new(0, -.12f, 0), new(.018f, .045f, .02f), .01f);

    private static void AddArc(Part part, Vector3 center, float width, float height, float from, float to, float thickness)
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
