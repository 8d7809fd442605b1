/*
 * Models a foot soldier with a sword and a round shield. Build turns the act and time into a pose,
 * makes the figure, and then fits helmet, crest, weapons and shoulder plates to its frames.
 * Nothing after the figure depends on the act, so changes to the motion belong in the poses or
 * their keys.
 */
using Taloran.Art.Battle.Buildings;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Swordsman : Troop
{
    private static readonly Gait Gait = new(.19f, .13f);
    private static readonly Clothes Clothes = new(Team, Team, Cream, Leather, Skin);

    private static readonly Pose Rest = new() { RightHand = new(.30f, .10f, .14f), LeftHand = new(-.25f, .11f, .20f), Weapon = new(.28f, 1, .15f), Guard = new(-.45f, .12f, 1) };

    /// <summary>
    /// Copies from Rest, as does Struck, so Rest must stay above both. Nod is set here alone and
    /// blends away again on the way to Struck.
    /// </summary>
    private static readonly Pose Raised = Rest with
    {
        RightHand = new(.29f, .44f, -.04f),
        Weapon = new(.42f, 1, -.12f),
        LeftHand = new(-.22f, .14f, .22f),
        Lean = -8,
        Twist = 24,
        Nod = 4,
        RightFoot = new(.11f, 0, -.10f),
        LeftFoot = new(-.11f, 0, .08f),
    };

    /// <summary>
    /// The right foot goes from z -.10 in Raised to .15 while the left goes from .08 to -.12, so
    /// the blow comes with a step.
    /// </summary>
    private static readonly Pose Struck = Rest with
    {
        RightHand = new(.20f, .13f, .29f),
        Weapon = new(.34f, -.04f, 1),
        LeftHand = new(-.28f, .10f, .06f),
        Guard = new(-1, .1f, .5f),
        Lean = 18,
        Twist = -14,
        Bob = -.03f,
        RightFoot = new(.11f, 0, .15f),
        LeftFoot = new(-.11f, 0, -.12f),
    };

    /// <summary>
    /// The attack's 1.2 seconds equal the last pose key, and .60 samples the moment Struck is
    /// reached.
    /// </summary>
    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Gait.LoopSeconds(1.2f, Soldier), 8),
        new(Act.Attack, 1.2f, 0, .16f, .32f, .53f, .60f, .86f, 1.02f),
    ];

    public override void BuildSign(Model model, Frame sign)
    {
        // The same blade is added twice, turned by 38 degrees either way, to form a cross.
        Emblem.AddBlade(model, sign.At(default, Turn.Z(38)));
        Emblem.AddBlade(model, sign.At(default, Turn.Z(-38)));
    }

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        // Struck appears at both .60 and .76 to hold the end of the blow.
        var pose = moment.Act switch
        {
            Act.Walk => Gait.Walk(Rest, moment.Phase),
            Act.Attack => Pose.Between(moment.Seconds, (0, Rest), (.36f, Raised), (.60f, Struck), (.76f, Struck), (1.2f, Rest)),
            _ => Rest.Idle(moment.Phase),
        };
        var figure = new Figure(model, ground, pose, Clothes);
        model.AddHelmet(figure.Head, Steel, Gold);
        model.AddCrest(figure.Head);
        // Sword and shield hang on the hand frames, so they follow the pose without further work.
        model.AddSword(figure.RightHand, .53f);
        model.AddRoundShield(figure.LeftHand, .205f);
        model.Add(figure.Hips, Steel).Ellipsoid(new(.195f, .235f, 0), new(.092f, .07f, .095f)).Ellipsoid(new(-.195f, .235f, 0), new(.092f, .07f, .095f));
    }
}
