/*
 * Models a light rider with a sword on a pony. Build selects the rider's pose, hands its backward
 * lean to the mount so that the pony rears during the attack, and receives the barrel frame in
 * return. The pony's body, head and saddle hang on that frame, and the rider is built on the
 * saddle, so the mount has to be added before the figure. Hat, sword and cape then follow the
 * finished rider's head, right hand and hips.
 */
using Taloran.Art.Battle.Buildings;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Outrider : Troop
{
    private static readonly Mount Pony = new(.15f, .28f, .20f, Horse, Mane, new Gait(.18f, .13f, .35f));
    /// <summary>
    /// HasLegs is off because Build models the legs itself, bent around the saddle.
    /// </summary>
    private static readonly Clothes Clothes = new(Team, Cream, Cream, Leather, Leather, HasLegs: false);

    /// <summary>
    /// Raised and Struck are copies that leave LeftHand unchanged, so the left hand keeps its place
    /// while the right one swings. This field must stay above them, as static fields are
    /// initialized in order.
    /// </summary>
    private static readonly Pose Rest = new() { RightHand = new(.30f, .14f, .08f), LeftHand = new(-.15f, .08f, .26f), Weapon = new(.30f, 1, .45f), Lean = 2 };
    private static readonly Pose Raised = Rest with { RightHand = new(.30f, .42f, -.05f), Weapon = new(.5f, .8f, -.6f), Twist = 24, Lean = -6 };
    private static readonly Pose Struck = Rest with { RightHand = new(.26f, .08f, .28f), Weapon = new(.25f, -.15f, 1), Twist = -22, Lean = 22 };

    /// <summary>
    /// The attack length of 1.2 equals the last pose key, and the sample at .60 falls on the key
    /// where Struck is reached.
    /// </summary>
    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Pony.Gait.LoopSeconds(2, Soldier), 8),
        new(Act.Attack, 1.2f, 0, .16f, .32f, .53f, .60f, .86f, 1.02f),
    ];

    /// <summary>
    /// The arc covers 290 degrees and leaves a gap of 70, centred on 270 degrees, which gives a
    /// horseshoe.
    /// </summary>
    public override void BuildSign(Model model, Frame sign) =>
        Emblem.AddArc(model.Add(sign, TeamDark), new(0, .01f, 0), .11f, .12f, -55, 235, .034f);

    public override void BuildYard(Model model, Frame yard)
    {
        model.Add(yard, Hay).Drum(new(.44f, .15f, .54f), .15f, .15f, .13f, .05f, Turn.Z(90));
        // Shares the bale's centre and axis but has a radius of .158 against .15, so it shows as a
        // band around the hay.
        model.Add(yard, DarkWood).Drum(new(.44f, .15f, .54f), .158f, .158f, .02f, .01f, Turn.Z(90));
    }

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        var pose = moment.Act switch
        {
            Act.Walk => Rest with { Lean = 10 },
            Act.Attack => Pose.Between(moment.Seconds, (0, Rest), (.36f, Raised), (.60f, Struck), (.78f, Struck), (1.2f, Rest)),
            _ => Rest.Idle(moment.Phase),
        };
        // Raised has Lean -6, which gives 13.2. The clamp keeps the pony level once the rider
        // leans forward, and the check on the act keeps any lean in the idle pose from lifting it.
        var barrel = Pony.AddTo(model, ground, moment, moment.Act == Act.Attack ? MathF.Max(0, -pose.Lean) * 2.2f : 0);
        AddPony(model, barrel, moment.Act == Act.Idle ? 9 * moment.Sway : 0);

        // Taken from the barrel, so the rider rises and bobs with the pony.
        var saddle = barrel.At(new(0, -.015f, -.05f), null, .86f);
        // Leg and boot on either side; side flips X and nothing else.
        foreach (var side in (float[])[1, -1])
        {
            model.Add(saddle, Cream).Limb(new(.13f * side, .25f, .02f), new(.255f * side, .10f, .09f), .085f, .07f);
            model.Add(saddle, Leather).Ellipsoid(new(.265f * side, .02f, .12f), new(.07f, .075f, .11f));
        }

        var rider = new Figure(model, saddle, pose, Clothes);
        model.Add(rider.Head, Team).Ellipsoid(new(0, .12f, -.03f), new(.26f, .135f, .25f), Turn.X(-10));
        model.Add(rider.Head, Gold).Ring(new(0, .075f, -.01f), .232f, .03f);
        // The second piece starts where the first ends, with the same .06 thickness, so the
        // feather bends without a notch.
        model.Add(rider.Head, TeamLight).Blend(.04f, feather => feather.Rope(.035f, .06f, new(.16f, .14f, .02f), new(.20f, .34f, -.10f)).Limb(new(.20f, .34f, -.10f), new(.18f, .38f, -.35f), .06f, .018f));
        model.AddSword(rider.RightHand, .50f);
        // The cape lifts to between 40 and 52 at a walk if the sway stays within -1 and 1, and
        // hangs at 26 otherwise.
        model.AddCape(rider.Hips, .16f, .30f, moment.Act == Act.Walk ? 46 + 6 * moment.Sway : 26);
    }

    /// <param name="nod">Degrees by which the pony lowers its head.</param>
    private static void AddPony(Model model, Frame barrel, float nod)
    {
        model.Add(barrel, Horse).Blend(.12f, body => body.Ellipsoid(new(0, 0, -.02f), new(.20f, .19f, .33f)).Limb(new(0, .04f, .22f), new(0, .27f, .37f), .145f, .115f));
        // Placed just past the top of the neck, which ends at y .27, z .37. The nod turns this
        // frame alone; the neck and mane belong to the barrel and stay still.
        var head = barrel.At(new(0, .33f, .42f), Turn.X(28 + nod));
        model.Add(head, Horse).Blend(.06f, skull => skull
            .Ellipsoid(default, new(.125f, .13f, .15f))
            .Ellipsoid(new(0, -.05f, .14f), new(.095f, .088f, .12f))
            .Limb(new(.075f, .10f, -.03f), new(.095f, .21f, -.03f), .045f, .012f)
            .Limb(new(-.075f, .10f, -.03f), new(-.095f, .21f, -.03f), .045f, .012f));
        model.Add(head, Cream).Ellipsoid(new(0, -.065f, .205f), new(.085f, .072f, .07f));
        model.Add(head, Eye).Ellipsoid(new(.113f, .03f, .055f), new(.02f, .036f, .03f));
        model.Add(head, Eye).Ellipsoid(new(-.113f, .03f, .055f), new(.02f, .036f, .03f));

        model.Add(barrel, Mane).Blend(.05f, mane =>
        {
            // The balls climb the neck from y .17, z .13 to y .482, z .33. They are about .093
            // apart with a radius of .062, so they overlap and blend into one crest. The extra
            // ball afterwards makes the forelock.
            for (var i = 0; i < 5; i++)
                mane.Ball(new(0, .17f + .078f * i, .13f + .05f * i), .062f);
            mane.Ball(new(0, .45f, .46f), .055f);
        });
        // Both pieces share the middle point and its thickness of .075, so the tail is fullest
        // there and tapers to .03.
        model.Add(barrel, Mane).Blend(.06f, tail => tail.Limb(new(0, .08f, -.32f), new(0, .02f, -.46f), .05f, .075f).Limb(new(0, .02f, -.46f), new(0, -.18f, -.49f), .075f, .03f));
        model.Add(barrel, Team).Taper(new(0, .015f, -.03f), new(.225f, .185f, .19f), .86f, .9f, .07f);
        // Slightly wider than the cloth above it, .234 against .225, so the gold hem stays
        // visible.
        model.Add(barrel, Gold).Box(new(0, -.155f, -.03f), new(.234f, .028f, .20f), .02f);
        model.Add(barrel, Leather).Ellipsoid(new(0, .20f, -.05f), new(.15f, .06f, .17f));
    }
}
