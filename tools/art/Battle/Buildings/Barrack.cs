/*
 * Builds the barracks model from a shared house and roof plus details that the troop supplies.
 * Build creates one frame for the chosen front and passes it to the steps, so the parts stay
 * aligned. The troop sets the wall material and adds its own sign and yard.
 */
using Taloran.Art.Battle.Shapes;
using Taloran.Art.Battle.Troops;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>A barracks. The house has the same shape for all troops. The sign shows which troop is trained there.</summary>
public static class Barrack
{
    /// <summary>
    /// Tilt of the roof in degrees. It has to stay close to the gable, which rises .36 over a half
    /// width of .38, or about 43 degrees.
    /// </summary>
    private const float Slope = 44;

    public static Model Build(Troop troop, float front)
    {
        var model = new Model();
        var frame = Frame.Facing(front, 1.06f);
        AddHouse(model, frame, troop.Walls);
        AddRoof(model, frame);
        // Emblem.Add has to run first: it adds the blank sign and returns the frame in which the
        // troop draws its emblem.
        troop.BuildSign(model, Emblem.Add(model, frame.At(new(0, .80f, .57f), Turn.X(-18), 1.12f)));
        troop.BuildYard(model, frame);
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
            // The panel's upper end lies at about x 0, y .96, where the two halves meet under the
            // gold ridge. The strips follow the same slope: .20 further out they are .193 lower.
            model.Add(frame, Team).Box(new(.262f * side, .71f, 0), new(.36f, .045f, .50f), .03f, tilt);
            model.Add(frame, TeamDark)
                .Box(new(.20f * side, .835f, 0), new(.018f, .018f, .505f), .01f, tilt)
                .Box(new(.40f * side, .642f, 0), new(.018f, .018f, .505f), .01f, tilt);
            model.Add(frame, Cream).Box(new(.262f * side, .71f, .49f), new(.37f, .055f, .03f), .02f, tilt);
        }

        model.Add(frame, Gold).Limb(new(0, .965f, -.50f), new(0, .965f, .52f), .052f, .052f);
    }
}
