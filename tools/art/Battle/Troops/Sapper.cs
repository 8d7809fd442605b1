/*
 * Models a runner who carries a large bomb overhead and lunges forward with it. Build picks the
 * pose, makes the figure and its headgear, then places the bomb midway between the two hands,
 * using the pose's Lean to decide how far it has come down. The bomb is therefore not tied to
 * either hand alone, and a change to the poses' hands or Lean moves it too. The phase of the
 * moment spins the spark on the fuse.
 */
using System.Numerics;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Sapper : Troop
{
    /// <summary>
    /// Lunge is the Lean of Thrown and also the point at which Build counts the bomb as fully
    /// lowered, so the two cannot drift apart.
    /// </summary>
    private const float Size = 1.01f, Lunge = 24;

    private static readonly Gait Gait = new(.19f, .14f);
    private static readonly Clothes Clothes = new(Team, Cream, TeamDark, Leather, Leather);

    private static readonly Pose Rest = new() { RightHand = new(.29f, .48f, .06f), LeftHand = new(-.29f, .48f, .06f), Lean = 4 };

    /// <summary>
    /// The hands come down from y .48 to .30 and forward from z .06 to .30, still level with each
    /// other, so their midpoint stays on the centre line.
    /// </summary>
    private static readonly Pose Thrown = Rest with
    {
        RightHand = new(.13f, .30f, .30f),
        LeftHand = new(-.13f, .30f, .30f),
        Lean = Lunge,
        RightFoot = new(.10f, 0, .16f),
        LeftFoot = new(-.10f, 0, -.14f),
    };

    /// <summary>
    /// The attack has no way back to Rest: Thrown is reached at .20, the last sample, and held to
    /// the end at .4.
    /// </summary>
    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 1.6f, 4),
        Clip.Even(Act.Walk, Gait.LoopSeconds(1.6f, Size), 8),
        new(Act.Attack, .4f, 0, .08f, .15f, .20f),
    ];

    protected override float Scale => Size;

    public override Rendering.Material Walls => Stone;

    public override void BuildSign(Model model, Frame sign)
    {
        model.Add(sign, Bomb).Ball(new(-.02f, -.03f, 0), .11f);
        model.Add(sign, Rope).Limb(new(.05f, .06f, 0), new(.11f, .13f, 0), .018f, .018f);
        model.Add(sign, Spark).Ball(new(.12f, .145f, 0), .035f);
    }

    public override void BuildYard(Model model, Frame yard)
    {
        model.Add(yard, Bomb).Ball(new(.36f, .11f, .56f), .115f);
        model.Add(yard, Bomb).Ball(new(.56f, .11f, .56f), .115f);
        // Rests in the middle above the other two, .10 to the side and .19 up from either. That is
        // about .215 away, less than two radii, so the pile has no gaps.
        model.Add(yard, Bomb).Ball(new(.46f, .30f, .56f), .115f);
    }

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        // The walk cycle's hand movement is overwritten with the hands of Rest, because swinging
        // arms would let go of the bomb. The attack first leans back to -12, then lunges.
        var pose = moment.Act switch
        {
            Act.Walk => Gait.Walk(Rest, moment.Phase) with { RightHand = Rest.RightHand, LeftHand = Rest.LeftHand },
            Act.Attack => Pose.Between(moment.Seconds, (0, Rest), (.08f, Rest with { Lean = -12 }), (.20f, Thrown), (.4f, Thrown)),
            _ => Rest.Idle(moment.Phase),
        };
        var figure = new Figure(model, ground, pose, Clothes);
        model.AddScarf(figure.Hips, TeamLight);
        model.AddHelmet(figure.Head, Leather, Gold, .20f);
        foreach (var side in (float[])[1, -1])
        {
            model.Add(figure.Head, Gold).Drum(new(.085f * side, .125f, .222f), .072f, .072f, .03f, .015f, Turn.X(68));
            model.Add(figure.Head, Cream).Ellipsoid(new(.085f * side, .137f, .245f), new(.05f, .05f, .022f), Turn.X(-22));
        }

        // Both hands hold the bomb above the head. It comes down in front of the body during the lunge.
        var hands = (figure.Hips.LocalPoint(figure.RightHand.Origin) + figure.Hips.LocalPoint(figure.LeftHand.Origin)) / 2;
        // Stays 0 up to Lean 9, which covers Rest at 4 and the backswing at -12. Lean 16.5 gives
        // .5, and 24 gives 1.
        var lowered = Math.Clamp((pose.Lean - 9) / (Lunge - 9), 0, 1);
        // The offset from the hands goes from .40 above and .10 behind to .18 above and .12 in
        // front.
        AddBomb(model, figure.Hips.At(hands + Vector3.Lerp(new(0, .40f, -.10f), new(0, .18f, .12f), lowered), Turn.Z(-14)), moment.Phase);
    }

    private static void AddBomb(Model model, Frame bomb, float phase)
    {
        model.Add(bomb, Bomb).Ball(default, .245f);
        model.Add(bomb, Iron).Drum(new(0, .24f, 0), .075f, .075f, .035f, .015f);
        model.Add(bomb, Team).Ring(default, .232f, .045f);
        model.Add(bomb, Rope).Limb(new(0, .26f, 0), new(.06f, .36f, .02f), .02f, .018f);
        var spark = model.Add(bomb, Spark).Ball(new(.07f, .385f, .02f), .05f);
        for (var i = 0; i < 5; i++)
        {
            // Five rays, 72 degrees apart. As phase goes from 0 to 1 the star turns by 144
            // degrees, exactly two spacings, so it ends looking as it began and the loop has no
            // jump.
            var (sine, cosine) = MathF.SinCos(i * MathF.Tau / 5 + phase * MathF.Tau * 2 / 5);
            spark.Limb(new(.07f, .385f, .02f), new(.07f + .11f * cosine, .385f + .11f * sine, .03f), .028f, .006f);
        }
    }
}
