using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>One house for all troops; its sign and what lies in the yard tell which.</summary>
public static class Barrack
{
    private const float Slope = 44;

    public static Model Build(string troop, float front)
    {
        var model = new Model();
        var frame = Frame.Facing(front, 1.06f);
        AddHouse(model, frame, troop is "shieldbearer" or "champion" or "sapper" ? Stone : Wall);
        AddRoof(model, frame);
        Emblem.Add(model, frame.At(new(0, .80f, .57f), Turn.X(-18), 1.12f), troop);
        AddYard(model, frame, troop);
        return model;
    }

    private static void AddHouse(Model model, Frame frame, Rendering.Material wall)
    {
        model.Add(frame, DarkStone).Box(new(0, .05f, 0), new(.50f, .07f, .46f), .05f);
        model.Add(frame, wall).Box(new(0, .30f, 0), new(.40f, .26f, .36f), .03f);
        model.Add(frame, wall).Plate(new(0, .52f, 0), Outline.Of(-.38f, 0, .38f, 0, 0, .36f), .35f, .02f);
        var beams = model.Add(frame, DarkWood).Box(new(0, .54f, .36f), new(.42f, .04f, .035f), .012f);
        foreach (var (x, z) in Corners.All)
            beams.Box(new(.39f * x, .30f, .35f * z), new(.045f, .27f, .045f), .015f);
        model.Add(frame, Opening).Plate(new(0, .22f, .37f), Outline.Of(-.14f, -.20f, .14f, -.20f, .14f, .10f, .09f, .17f, 0, .20f, -.09f, .17f, -.14f, .10f), .025f, .015f);
    }

    private static void AddRoof(Model model, Frame frame)
    {
        foreach (var side in (int[])[1, -1])
        {
            var tilt = Turn.Z(-Slope * side);
            model.Add(frame, Team).Box(new(.262f * side, .71f, 0), new(.36f, .045f, .50f), .03f, tilt);
            model.Add(frame, TeamDark)
                .Box(new(.20f * side, .835f, 0), new(.018f, .018f, .505f), .01f, tilt)
                .Box(new(.40f * side, .642f, 0), new(.018f, .018f, .505f), .01f, tilt);
            model.Add(frame, Cream).Box(new(.262f * side, .71f, .49f), new(.37f, .055f, .03f), .02f, tilt);
        }

        model.Add(frame, Gold).Limb(new(0, .965f, -.50f), new(0, .965f, .52f), .052f, .052f);
    }

    private static void AddYard(Model model, Frame frame, string troop)
    {
        switch (troop)
        {
            case "archer":
                var target = frame.At(new(.44f, .24f, .52f), Turn.X(75));
                model.Add(target, Cream).Drum(default, .17f, .17f, .04f, .02f);
                model.Add(target, Team).Drum(new(0, .026f, 0), .11f, .11f, .03f, .01f);
                model.Add(target, Gold).Drum(new(0, .05f, 0), .05f, .05f, .025f, .01f);
                break;
            case "spearman":
                for (var i = 0; i < 3; i++)
                {
                    model.Add(frame, Wood).Limb(new(.36f + .07f * i, .04f, .56f), new(.33f + .08f * i, .62f, .44f), .022f, .022f);
                    model.Add(frame, Steel).Limb(new(.33f + .08f * i, .60f, .44f), new(.33f + .08f * i, .78f, .41f), .05f, .006f);
                }

                break;
            case "outrider":
                model.Add(frame, Hay).Drum(new(.44f, .15f, .54f), .15f, .15f, .13f, .05f, Turn.Z(90));
                model.Add(frame, DarkWood).Drum(new(.44f, .15f, .54f), .158f, .158f, .02f, .01f, Turn.Z(90));
                break;
            case "shieldbearer":
                model.Add(frame, Steel).Drum(new(.44f, .19f, .52f), .17f, .17f, .03f, .02f, Turn.X(70));
                model.Add(frame, Team).Ellipsoid(new(.44f, .20f, .55f), new(.13f, .05f, .13f), Turn.X(70));
                break;
            case "sapper":
                model.Add(frame, Bomb).Ball(new(.36f, .11f, .56f), .115f);
                model.Add(frame, Bomb).Ball(new(.56f, .11f, .56f), .115f);
                model.Add(frame, Bomb).Ball(new(.46f, .30f, .56f), .115f);
                break;
            case "catapult" or "trebuchet":
                model.Add(frame, DarkWood).Drum(new(.42f, .18f, .53f), .18f, .18f, .035f, .015f, Turn.X(72));
                model.Add(frame, Gold).Drum(new(.42f, .185f, .55f), .06f, .06f, .04f, .01f, Turn.X(72));
                model.Add(frame, Stone).Ball(new(.60f, .09f, .50f), .09f);
                break;
            case "swordsman" or "champion":
                model.Add(frame, Wood).Drum(new(.42f, .13f, .53f), .10f, .10f, .13f, .03f);
                model.Add(frame, Iron).Ring(new(.42f, .18f, .53f), .10f, .016f);
                model.Add(frame, Steel).Limb(new(.42f, .24f, .53f), new(.47f, .50f, .50f), .024f, .02f).Limb(new(.40f, .24f, .53f), new(.35f, .46f, .52f), .024f, .02f);
                break;
            default:
                throw new ArgumentException($"There is no yard for {troop}.");
        }
    }
}
