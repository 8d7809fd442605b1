using System.Numerics;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Figures;

/// <summary>Parts that siege engines have in common, such as wheels and the crewman who pushes the engine.</summary>
public static class Siege
{
    private const float Wheel = .15f, CrewSize = .80f;

    private static readonly Clothes CrewClothes = new(Team, Cream, DarkLeather, Leather, Skin);

    /// <summary>The crewman's steps. In each loop, they cover the same distance as half a turn of the wheels.</summary>
    private static readonly Gait Gait = new(MathF.PI * Wheel / 4 / CrewSize, .10f);

    /// <summary>Returns how many seconds one walk cycle takes at the given speed, in world units per second.</summary>
    public static float LoopSeconds(float speed, float scale) => Gait.LoopSeconds(speed, CrewSize * scale);

    /// <param name="track">Distance of the wheels from the middle.</param>
    /// <param name="half">Distance of the axles from the middle.</param>
    public static void AddWheels(this Model model, Frame frame, float track, float half, Moment moment)
    {
        var roll = Turn.Z(90) * Turn.Y(moment.Act == Act.Walk ? moment.Phase * 180 : 0);
        foreach (var (side, end) in Corners.All)
        {
            var wheel = frame.At(new(track * side, Wheel, half * end), roll);
            model.Add(wheel, DarkWood).Drum(default, Wheel, Wheel, .035f, .015f);
            model.Add(wheel, Iron).Ring(default, Wheel * .93f, .033f);
            model.Add(wheel, Wood).Box(default, new(Wheel * .85f, .044f, .028f), .01f).Box(default, new(.028f, .044f, Wheel * .85f), .01f);
            model.Add(wheel, Gold).Drum(default, Wheel * .28f, Wheel * .28f, .06f, .01f);
        }
    }

    /// <param name="hands">The height and depth at which the crewman holds the engine, relative to his hips. X is ignored.</param>
    /// <param name="cheer">How high the crewman raises his arms, from 0 to 1.</param>
    public static void AddCrewman(this Model model, Frame frame, Vector3 place, Vector3 hands, Moment moment, float cheer = 0)
    {
        var right = Vector3.Lerp(hands with { X = .12f }, new(.30f, .46f, .05f), cheer);
        var pose = new Pose { RightHand = right, LeftHand = right with { X = -right.X }, Lean = 12 - 14 * cheer, Bob = .06f * cheer };
        if (moment.Act == Act.Idle)
            pose = pose.Idle(moment.Phase);
        if (moment.Act == Act.Walk)
            pose = Gait.Walk(pose, moment.Phase) with { RightHand = pose.RightHand, LeftHand = pose.LeftHand, Lean = 18 };
        var man = new Figure(model, frame.At(place, null, CrewSize), pose, CrewClothes);
        model.Add(man.Head, Team).Ellipsoid(new(0, .12f, -.02f), new(.25f, .13f, .24f));
        model.Add(man.Head, Cream).Ring(new(0, .07f, -.01f), .226f, .032f);
        model.Add(man.Head, Cream).Ball(new(0, .26f, -.04f), .05f);
    }

    /// <summary>Linear interpolation: returns the value at a time between two of the given key frames.</summary>
    public static float Between(float time, params ReadOnlySpan<(float Time, float Angle)> keys)
    {
        var (from, to, part) = Keys.Around(time, keys);
        return float.Lerp(from, to, part);
    }

    /// <summary>Adds a spare wheel and a stone, for the yard of a barracks.</summary>
    public static void AddSpares(Model model, Frame yard)
    {
        model.Add(yard, DarkWood).Drum(new(.42f, .18f, .53f), .18f, .18f, .035f, .015f, Turn.X(72));
        model.Add(yard, Gold).Drum(new(.42f, .185f, .55f), .06f, .06f, .04f, .01f, Turn.X(72));
        model.Add(yard, Stone).Ball(new(.60f, .09f, .50f), .09f);
    }
}
