/*
 * Models the bow-carrying troop as a posed figure and lists the times at which its actions are
 * sampled. Build picks a pose from the act: a walk cycle, a blend between keyed poses for the
 * attack, or an idle variation of Rest. The figure is made from that pose, and the hood, quiver
 * and bow are then attached to its frames, so it has to exist first. Release links the clip times,
 * the pose keys and the test for a nocked arrow. The sign and the yard target take no part in this
 * and use no pose.
 */
using System.Numerics;
using Taloran.Art.Battle.Buildings;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Archer : Troop
{
    /// <summary>
    /// Seconds into the attack at which the string is let go. It must stay between .45 and .72, the
    /// neighbouring pose keys in Build, or the keys fall out of ascending order.
    /// </summary>
    private const float Release = .5f;

    private static readonly Gait Gait = new(.19f, .13f);
    private static readonly Clothes Clothes = new(Team, Cream, DarkLeather, Leather, Leather);

    private static readonly Pose Rest = new() { LeftHand = new(-.24f, .13f, .25f), RightHand = new(.27f, .06f, .10f), Guard = new(-.75f, 0, .70f), Weapon = Vector3.UnitY };

    /// <summary>
    /// Takes from Rest whatever it does not set, such as Weapon. Drawn and Loosed copy from here in
    /// turn, so moving the feet here moves them there too. Static fields are initialized in textual
    /// order, so Rest must stay above this field.
    /// </summary>
    private static readonly Pose Aiming = Rest with
    {
        LeftHand = new(-.13f, .235f, .33f),
        RightHand = new(.08f, .235f, .20f),
        Guard = new(0, .05f, 1),
        Twist = 26,
        Draw = .1f,
        RightFoot = new(.10f, 0, -.09f),
        LeftFoot = new(-.11f, 0, .10f),
    };

    private static readonly Pose Drawn = Aiming with { RightHand = new(.20f, .24f, .01f), Draw = 1, Lean = -5, Twist = 38 };

    /// <summary>
    /// The string is flat again at Draw 0 while the right hand travels on behind the body, from z
    /// .01 in Drawn to -.05.
    /// </summary>
    private static readonly Pose Loosed = Aiming with { RightHand = new(.30f, .26f, -.05f), Draw = 0, Twist = 34 };

    /// <summary>
    /// The attack's 1.3 seconds match the last pose key in Build, where the archer is back in Rest,
    /// so the end meets the start.
    /// </summary>
    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Gait.LoopSeconds(1.2f, Soldier), 8),
        new(Act.Attack, 1.3f, 0, .10f, .20f, .30f, Release, .80f, 1.05f),
    ];

    public override void BuildSign(Model model, Frame sign)
    {
        Emblem.AddArc(model.Add(sign, DarkWood), new(-.09f, 0, 0), .15f, .165f, -62, 62, .026f);
        model.Add(sign, TeamDark).Limb(new(-.15f, 0, .01f), new(.10f, 0, .01f), .017f, .017f).Limb(new(.10f, 0, .01f), new(.175f, 0, .01f), .05f, .006f);
    }

    public override void BuildYard(Model model, Frame yard)
    {
        // The discs stack along the Y axis of this tilted frame at 0, .026 and .05, so the smaller
        // ones stand in front of the larger ones instead of being buried in them.
        var target = yard.At(new(.44f, .24f, .52f), Turn.X(75));
        model.Add(target, Cream).Drum(default, .17f, .17f, .04f, .02f);
        model.Add(target, Team).Drum(new(0, .026f, 0), .11f, .11f, .03f, .01f);
        model.Add(target, Gold).Drum(new(0, .05f, 0), .05f, .05f, .025f, .01f);
    }

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        var attacking = moment.Act == Act.Attack;
        // Giving the same pose at two neighbouring keys holds it: Drawn from .30 to .45, Loosed
        // from Release to .72.
        var pose = moment.Act switch
        {
            Act.Walk => Gait.Walk(Rest, moment.Phase),
            Act.Attack => Pose.Between(moment.Seconds, (0, Rest), (.10f, Aiming), (.30f, Drawn), (.45f, Drawn), (Release, Loosed), (.72f, Loosed), (1.3f, Rest)),
            _ => Rest.Idle(moment.Phase),
        };
        // Turns the bow, which would look like a line from the front or behind.
        var away = ground.Direction(Vector3.UnitZ).Z;
        if (!attacking)
        {
            // A value above .6 means the figure faces within about 53 degrees of the Z axis,
            // towards +Z or -Z. The bow is then turned to point sideways, and the hand is pulled
            // further back when facing +Z.
            pose = MathF.Abs(away) > .6f
                ? pose with { LeftHand = pose.LeftHand + new Vector3(-.19f, -.01f, away > 0 ? -.33f : -.13f), Guard = new(-1, 0, .12f) }
                : pose with { LeftHand = pose.LeftHand + new Vector3(.07f, .03f, .07f), Guard = new(-.1f, 0, 1) };
        }

        var figure = new Figure(model, ground, pose, Clothes);
        AddHood(model, figure);
        AddQuiver(model, figure.Hips);
        // While attacking, the pose's own Y is replaced by one that runs from -.30 at away -1 to
        // .60 at away 1. The vector must have length 1 for the projection two lines below.
        var aim = Vector3.Normalize(attacking ? pose.Guard with { Y = .15f + .45f * away } : pose.Guard);
        var upright = attacking ? new Vector3(-.35f - 1.2f * away * away, 1, 0) : new(-.16f, 1, .2f);
        // Subtracting the part of upright that lies along aim leaves a direction at right angles
        // to it. The bow takes its position from the left hand but its rotation from aim, relative
        // to the hips.
        var bow = figure.Hips.At(figure.Hips.LocalPoint(figure.LeftHand.Origin), Turn.Upright(upright - aim * Vector3.Dot(aim, upright), aim));
        // The arrow shows strictly between the two times, so it is absent at .10 and at Release
        // itself.
        AddBow(model, bow, pose.Draw, attacking && moment.Seconds is > .1f and < Release);
    }

    /// <summary>A pointed hood with a tip that hangs back, and the collar under it.</summary>
    private static void AddHood(Model model, Figure figure)
    {
        model.Add(figure.Head, Team)
            .Blend(.10f, hood => hood.Ellipsoid(new(0, .03f, -.02f), new(.265f, .255f, .255f)).Rope(.14f, .04f, new(0, .17f, -.06f), new(0, .33f, -.26f), new(0, .27f, -.42f)))
            .Subtract(face => face.Ellipsoid(new(0, -.055f, .25f), new(.185f, .20f, .24f)));
        model.Add(figure.Head, Gold).Ball(new(0, .25f, -.43f), .046f);
        model.Add(figure.Hips, Leather).Ring(new(0, .285f, 0), .150f, .055f);
    }

    private static void AddQuiver(Model model, Frame hips)
    {
        var quiver = hips.At(new(.07f, .16f, -.20f), Turn.Z(-24));
        model.Add(quiver, Leather).Drum(default, .062f, .078f, .16f, .02f);
        var arrows = model.Add(quiver, Wood);
        // Runs over -1, 0 and 1. The tops are spaced a little wider than the bottoms, so the
        // arrows fan out, and the middle one gets its own feather colour.
        for (var i = -1; i < 2; i++)
        {
            arrows.In(Wood).Limb(new(.035f * i, .14f, 0), new(.04f * i, .25f, 0), .012f, .012f);
            arrows.In(i == 0 ? TeamLight : Cream).Ellipsoid(new(.04f * i, .255f, 0), new(.018f, .045f, .03f));
        }
    }

    private static void AddBow(Model model, Frame hand, float draw, bool nocked)
    {
        const float Radius = .43f, Half = 62 * MathF.PI / 180;
        var limbs = model.Add(hand, Wood);
        // Eight segments follow the curve. Thickness falls from .044 at the grip to .024 at the
        // tips, and neighbours share the value at their joint, so there is no step.
        for (var i = -4; i < 4; i++)
            limbs.Limb(Arc(i / 4f * Half), Arc((i + 1) / 4f * Half), .044f - .005f * Math.Abs(i), .044f - .005f * Math.Abs(i + 1));
        model.Add(hand, TeamDark).Limb(new(0, -.06f, .01f), new(0, .06f, .01f), .044f, .044f);

        var tip = Arc(Half);
        // At draw 0 the string is straight between the tips; at draw 1 its middle lies .20 behind
        // them.
        var nock = new Vector3(0, 0, tip.Z - .20f * draw);
        model.Add(hand, Cream).Rope(.010f, .010f, tip, nock, tip with { Y = -tip.Y });
        if (!nocked)
            return;
        model.Add(hand, Cream).Limb(nock, nock + new Vector3(0, 0, .60f), .015f, .015f);
        model.Add(hand, Steel).Limb(nock + new Vector3(0, 0, .58f), nock + new Vector3(0, 0, .70f), .042f, .004f);

        // Angle 0 is the grip. Drawing bends the limbs back by up to a quarter more: the tip's Z
        // goes from about -.218 at draw 0 to -.275 at draw 1, while its Y stays near .425.
        Vector3 Arc(float angle) => new(0, Radius * 1.12f * MathF.Sin(angle), -Radius * (1 - MathF.Cos(angle)) * (1 + .25f * draw) + .01f);
    }
}
