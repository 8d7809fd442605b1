/*
 * Models a heavy foot soldier with a closed helmet, a mace and a large shield. Build blends or
 * selects a pose, makes the figure from it, and hangs the helmet and mace on the head and right
 * hand frames. The shield is handled differently: it sits at the left hand but faces where the
 * pose's Guard points, so poses steer it directly. One outline serves both the rim and the
 * coloured field of the shield.
 */
using System.Numerics;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Shieldbearer : Troop
{
    /// <summary>
    /// Used for Scale and for the walk's loop time, so that both work from the same size.
    /// </summary>
    private const float Size = 1.14f;

    private static readonly Gait Gait = new(.14f, .09f);
    /// <summary>
    /// The face is left out because AddHelm encloses the head.
    /// </summary>
    private static readonly Clothes Clothes = new(Team, Steel, Iron, Iron, Iron, 1.16f, ShowsFace: false);

    /// <summary>
    /// Pairs of x and y, clockwise from the top left corner. Left and right mirror each other, so
    /// edit the points in pairs to keep the shield symmetric.
    /// </summary>
    private static readonly Vector2[] Shield = Outline.Of(-.24f, .27f, 0, .32f, .24f, .27f, .24f, -.14f, .14f, -.28f, 0, -.36f, -.14f, -.28f, -.24f, -.14f);

    private static readonly Pose Rest = new() { RightHand = new(.31f, .08f, .10f), LeftHand = new(-.14f, .10f, .27f), Weapon = new(.35f, 1, .25f), Guard = new(-.20f, .10f, 1) };
    /// <summary>
    /// Guard is not set here, so the shield keeps facing as in Rest while the mace goes up. Struck
    /// does set it, turning the shield aside as the body twists.
    /// </summary>
    private static readonly Pose Raised = Rest with { RightHand = new(.30f, .42f, -.02f), Weapon = new(.3f, .9f, -.5f), Lean = -6, Twist = 16 };

    private static readonly Pose Struck = Rest with
    {
        RightHand = new(.22f, .14f, .28f),
        Weapon = new(-.1f, .1f, 1),
        LeftHand = new(-.22f, .10f, .20f),
        Guard = new(-.6f, .1f, 1),
        Lean = 16,
        Twist = -20,
        RightFoot = new(.12f, 0, .10f),
        LeftFoot = new(-.12f, 0, -.08f),
    };

    /// <summary>
    /// The 1.4 seconds match the final pose key. The samples at .62 and .70 catch the end of the
    /// blow, with .70 falling on Struck.
    /// </summary>
    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Gait.LoopSeconds(1, Size), 8),
        new(Act.Attack, 1.4f, 0, .20f, .38f, .62f, .70f, 1.00f, 1.20f),
    ];

    protected override float Scale => Size;

    public override Rendering.Material Walls => Stone;

    public override void BuildSign(Model model, Frame sign)
    {
        model.Add(sign, Team).Plate(default, Outline.Of(-.12f, .12f, .12f, .12f, .12f, -.02f, 0, -.16f, -.12f, -.02f), .022f, .012f);
        model.Add(sign, Cream).Box(new(0, 0, .02f), new(.022f, .11f, .015f), .008f).Box(new(0, .03f, .02f), new(.09f, .022f, .015f), .008f);
    }

    public override void BuildYard(Model model, Frame yard)
    {
        model.Add(yard, Steel).Drum(new(.44f, .19f, .52f), .17f, .17f, .03f, .02f, Turn.X(70));
        // The coloured boss has the same 70 degree tilt as the steel disc and lies slightly in
        // front of it.
        model.Add(yard, Team).Ellipsoid(new(.44f, .20f, .55f), new(.13f, .05f, .13f), Turn.X(70));
    }

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        // The mace is up at .42, comes down by .70, and Struck is held until .90 before the slow
        // return to Rest.
        var pose = moment.Act switch
        {
            Act.Walk => Gait.Walk(Rest, moment.Phase),
            Act.Attack => Pose.Between(moment.Seconds, (0, Rest), (.42f, Raised), (.70f, Struck), (.90f, Struck), (1.4f, Rest)),
            _ => Rest.Idle(moment.Phase),
        };
        var figure = new Figure(model, ground, pose, Clothes);
        model.Add(figure.Hips, Team).Ellipsoid(new(.235f, .245f, 0), new(.115f, .09f, .12f)).Ellipsoid(new(-.235f, .245f, 0), new(.115f, .09f, .12f));
        AddHelm(model, figure.Head);
        AddMace(model, figure.RightHand);
        // The hand's origin is converted to hip coordinates because the new frame is made relative
        // to the hips. The up vector leans back by .08, which tilts the shield a little.
        AddShield(model, figure.Hips.At(figure.Hips.LocalPoint(figure.LeftHand.Origin), Turn.Upright(new Vector3(0, 1, -.08f), pose.Guard)));
    }

    /// <summary>A closed bucket helmet with a dark slit, a gold cross and a brush on top.</summary>
    private static void AddHelm(Model model, Frame head)
    {
        model.Add(head, Steel).Blend(.05f, helm => helm.Drum(default, .235f, .25f, .19f, .06f).Ellipsoid(new(0, .15f, 0), new(.235f, .12f, .235f)));
        // The slit is a dark box whose front reaches z .255, just past the helmet wall at .235 to
        // .25. The gold cross reaches .262 and so lies over the slit.
        model.Add(head, Eye).Box(new(0, .02f, .13f), new(.175f, .034f, .125f), .02f);
        model.Add(head, Gold).Box(new(0, -.02f, .14f), new(.026f, .17f, .122f), .015f).Ring(new(0, .115f, 0), .236f, .024f);
        model.Add(head, Gold).Drum(new(0, .27f, 0), .07f, .06f, .03f, .015f);
        model.Add(head, Team).Blend(.05f, brush => brush.Limb(new(0, .32f, 0), new(0, .46f, -.03f), .055f, .115f).Ball(new(0, .47f, -.10f), .09f));
        model.Add(head, Team).Ring(new(0, -.13f, 0), .228f, .034f);
    }

    private static void AddMace(Model model, Frame hand)
    {
        model.Add(hand, Wood).Limb(new(0, -.08f, 0), new(0, .26f, 0), .028f, .028f);
        // After the ball the material changes to steel, and the loop adds its flanges to what this
        // chain returns.
        var head = model.Add(hand, Iron).Ball(new(0, .31f, 0), .092f).In(Steel);
        for (var i = 0; i < 5; i++)
        {
            // Five flanges, 72 degrees apart around the shaft. They start at the centre of the
            // ball and end .125 from the axis, beyond its radius of .092.
            var (sine, cosine) = MathF.SinCos(i * MathF.Tau / 5);
            head.Limb(new(0, .31f, 0), new(.125f * cosine, .33f, .125f * sine), .045f, .016f);
        }
    }

    private static void AddShield(Model model, Frame grip)
    {
        model.Add(grip, Steel).Plate(new(0, .02f, .07f), Shield, .030f, .02f, null, .9f);
        // The same outline at 80 percent leaves the steel showing as a rim. The plates sit at z
        // .07, .085 and .105, so the field covers the steel and the star covers the field.
        model.Add(grip, Team).Plate(new(0, .02f, .085f), Shield.Scaled(.80f), .030f, .015f, null, .9f);
        model.Add(grip, Gold).Plate(new(0, .03f, .105f), Outline.Star(5, .17f, .075f), .028f, .01f, null, .9f);
    }
}
