/*
 * Models a foot soldier with a long spear and a brimmed hat. Build picks a pose by act, and the
 * attack moves through Rest, a pulled back stance and a thrust. The figure made from that pose
 * supplies the frames for tabard, scarf, hat and spear. Since the spear is modelled along the
 * right hand's Y axis, the aiming is left to the Weapon direction in the poses.
 */
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Spearman : Troop
{
    private static readonly Gait Gait = new(.19f, .13f);
    private static readonly Clothes Clothes = new(Cream, Team, TeamDark, Leather, Skin);

    private static readonly Pose Rest = new() { RightHand = new(.33f, .14f, .10f), LeftHand = new(-.24f, .06f, .12f), Weapon = new(.16f, 1, .10f) };

    /// <summary>
    /// Weapon changes from nearly upright to nearly level, pointing along +Z. Thrust copies from
    /// this pose, so the order Rest, Back, Thrust must be kept for static initialization.
    /// </summary>
    private static readonly Pose Back = Rest with
    {
        RightHand = new(.27f, .22f, -.12f),
        LeftHand = new(-.02f, .17f, .27f),
        Weapon = new(-.20f, .12f, 1),
        Twist = 30,
        Lean = -4,
        RightFoot = new(.11f, 0, -.12f),
        LeftFoot = new(-.11f, 0, .10f),
    };

    /// <summary>
    /// The right hand moves from z -.12 to .30, and together with the twist from 30 to -18 this
    /// carries the spear forward.
    /// </summary>
    private static readonly Pose Thrust = Back with
    {
        RightHand = new(.12f, .20f, .30f),
        LeftHand = new(-.18f, .20f, .26f),
        Weapon = new(-.04f, .02f, 1),
        Twist = -18,
        Lean = 18,
        Bob = -.03f,
        RightFoot = new(.11f, 0, -.16f),
        LeftFoot = new(-.11f, 0, .20f),
    };

    /// <summary>
    /// The sample at .53 lies inside the short thrust, .60 falls on its end, and 1.2 matches the
    /// last pose key.
    /// </summary>
    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Gait.LoopSeconds(1.1f, Soldier), 8),
        new(Act.Attack, 1.2f, 0, .14f, .30f, .53f, .60f, .86f, 1.02f),
    ];

    public override void BuildSign(Model model, Frame sign)
    {
        // Shaft and tip are drawn upright in this frame, so the one turn tilts both.
        var spear = sign.At(default, Turn.Z(-40));
        model.Add(spear, DarkWood).Limb(new(0, -.17f, 0), new(0, .08f, 0), .02f, .02f);
        model.Add(spear, TeamDark).Plate(new(0, .05f, .01f), Outline.Of(-.05f, 0, .05f, 0, 0, .13f), .02f, .008f);
    }

    public override void BuildYard(Model model, Frame yard)
    {
        for (var i = 0; i < 3; i++)
        {
            // The lower ends are .07 apart and the upper ends .08, so the three spears spread
            // slightly as they lean back. Their tips start at y .60, below the shaft's end at .62,
            // to avoid a gap.
            model.Add(yard, Wood).Limb(new(.36f + .07f * i, .04f, .56f), new(.33f + .08f * i, .62f, .44f), .022f, .022f);
            model.Add(yard, Steel).Limb(new(.33f + .08f * i, .60f, .44f), new(.33f + .08f * i, .78f, .41f), .05f, .006f);
        }
    }

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        // Walking tips the spear further forward, z .35 instead of .10. In the attack, Back is
        // held from .34 to .48, the thrust takes .12 seconds, and Thrust is held until .76.
        var pose = moment.Act switch
        {
            Act.Walk => Gait.Walk(Rest with { Weapon = new(.16f, 1, .35f) }, moment.Phase),
            Act.Attack => Pose.Between(moment.Seconds, (0, Rest), (.34f, Back), (.48f, Back), (.60f, Thrust), (.76f, Thrust), (1.2f, Rest)),
            _ => Rest.Idle(moment.Phase),
        };
        var figure = new Figure(model, ground, pose, Clothes);
        model.AddTabard(figure.Hips, new(.098f, .17f, .205f), .07f);
        model.AddScarf(figure.Hips, Team);
        AddHat(model, figure.Head);
        AddSpear(model, figure.RightHand);
    }

    private static void AddHat(Model model, Frame head)
    {
        model.Add(head, Steel).Drum(new(0, .085f, -.005f), .335f, .27f, .026f, .018f);
        // The crown is centred just above the brim and is narrower, .225 against .335, so the brim
        // sticks out all round.
        model.Add(head, Team).Ellipsoid(new(0, .10f, -.005f), new(.225f, .19f, .225f));
        model.Add(head, Steel).Ring(new(0, .125f, -.005f), .222f, .026f);
        model.Add(head, Gold).Ball(new(0, .295f, -.005f), .035f);
    }

    private static void AddSpear(Model model, Frame hand)
    {
        // The hand grips at y 0, with .42 of the shaft below it.
        model.Add(hand, Wood).Limb(new(0, -.42f, 0), new(0, .60f, 0), .028f, .028f);
        model.Add(hand, Gold).Drum(new(0, .60f, 0), .045f, .04f, .035f, .015f);
        // The blade starts inside the gold collar, is widest .09 above its base, and ends at y
        // .91, which makes the spear 1.33 long in all.
        model.Add(hand, Steel).Plate(new(0, .62f, 0), Outline.Of(-.035f, 0, .035f, 0, .084f, .09f, 0, .29f, -.084f, .09f), .026f, .012f);
        model.Add(hand, Team).Ellipsoid(new(0, .52f, 0), new(.052f, .058f, .052f));
    }
}
