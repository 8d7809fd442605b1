/*
 * Models an armoured hammer fighter riding a ram. Build first chooses the rider's pose, then lets
 * that pose's Lean drive the animal as well: leaning back lifts the ram, leaning forward lowers
 * its head. The ram's barrel frame comes back from the mount and carries the wool, head and
 * saddle, and the rider is built on the saddle, so the whole group moves together. Equipment is
 * added last, on the frames of the finished rider.
 */
using System.Numerics;
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Champion : Troop
{
    /// <summary>
    /// Goes to both Scale and the walk's loop time, so the length of the walk loop takes the drawn
    /// size into account.
    /// </summary>
    private const float Size = 1.18f;

    private static readonly Mount Ram = new(.14f, .27f, .24f, DarkLeather, Eye, new Gait(.16f, .11f, .45f));
    /// <summary>
    /// The figure is made without legs because Build adds bent ones that straddle the saddle.
    /// </summary>
    private static readonly Clothes Clothes = new(Steel, Steel, Steel, Steel, Iron, 1.12f, HasLegs: false);

    private static readonly Pose Rest = new() { RightHand = new(.34f, .14f, .12f), LeftHand = new(-.20f, .08f, .24f), Weapon = new(.62f, 1, -.62f), Lean = 2 };
    /// <summary>
    /// Lean is negative here, which Build also reads as the amount by which the ram rears. Rest
    /// must be declared above this field and Struck, since both copy from it during static
    /// initialization.
    /// </summary>
    private static readonly Pose Raised = Rest with { RightHand = new(.24f, .46f, -.08f), LeftHand = new(-.02f, .44f, .06f), Weapon = new(.35f, .7f, -.7f), Twist = 26, Lean = -10 };
    private static readonly Pose Struck = Rest with { RightHand = new(.18f, .08f, .30f), LeftHand = new(-.02f, .14f, .30f), Weapon = new(-.15f, -.25f, 1), Twist = -18, Lean = 26 };

    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Ram.Gait.LoopSeconds(1.3f, Size), 8),
        new(Act.Attack, 1.5f, 0, .22f, .42f, .67f, .75f, 1.06f, 1.28f),
    ];

    protected override float Scale => Size;

    public override Rendering.Material Walls => Stone;

    public override void BuildSign(Model model, Frame sign) =>
        model.Add(sign, Gold).Plate(default, Outline.Of(-.14f, -.10f, .14f, -.10f, .16f, .09f, .07f, 0, 0, .13f, -.07f, 0, -.16f, .09f), .022f, .012f);

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        // The blow falls between .46 and .75, Struck is held until .98, and the last key returns
        // to Rest at 1.5, the length of the clip.
        var pose = moment.Act switch
        {
            Act.Walk => Rest with { Lean = 6 },
            Act.Attack => Pose.Between(moment.Seconds, (0, Rest), (.46f, Raised), (.75f, Struck), (.98f, Struck), (1.5f, Rest)),
            _ => Rest.Idle(moment.Phase),
        };
        // A backward lean of 10, as in Raised, gives 14. Forward leans are clamped to 0, so the
        // ram does not tip the other way.
        var barrel = Ram.AddTo(model, ground, moment, MathF.Max(0, -pose.Lean) * 1.4f);
        AddWool(model, barrel);
        // The 2 subtracted is the Lean of Rest, so a resting rider leaves the head at 24 degrees.
        // Struck, with Lean 26, adds 16.8 and makes 40.8. The sway is added in idle alone.
        AddHead(model, barrel.At(new(0, .20f, .40f), Turn.X(24 + MathF.Max(0, pose.Lean - 2) * .7f + (moment.Act == Act.Idle ? 8 * moment.Sway : 0))));

        var saddle = barrel.At(new(0, .02f, -.06f), null, .98f);
        // Thigh and boot for the legless figure, mirrored by the sign of side. They belong to the
        // saddle, so they stay put while the rider's body leans and twists.
        foreach (var side in (float[])[1, -1])
        {
            model.Add(saddle, Steel).Limb(new(.13f * side, .25f, .02f), new(.31f * side, .10f, .10f), .095f, .08f);
            model.Add(saddle, Iron).Ellipsoid(new(.32f * side, .01f, .13f), new(.08f, .085f, .12f));
        }

        AddRider(model, new Figure(model, saddle, pose, Clothes), moment.Act == Act.Walk ? 48 + 5 * moment.Sway : 36);
    }

    private static void AddRider(Model model, Figure rider, float cape)
    {
        model.AddTabard(rider.Hips, new(.11f, .16f, .212f), .09f);
        model.Add(rider.Hips, Team).Ellipsoid(new(.235f, .245f, 0), new(.125f, .10f, .13f)).Ellipsoid(new(-.235f, .245f, 0), new(.125f, .10f, .13f));
        model.AddHelmet(rider.Head, Steel, Gold, .175f);
        model.AddCrest(rider.Head);
        foreach (var side in (float[])[1, -1])
            model.Add(rider.Head, White).Rope(.065f, .01f, new(.235f * side, .08f, -.02f), new(.37f * side, .20f, -.03f), new(.36f * side, .36f, -.02f));
        model.Add(rider.Head, Horse).Blend(.05f, beard => beard.Ellipsoid(new(0, -.16f, .16f), new(.125f, .10f, .08f)).Limb(new(0, -.18f, .17f), new(0, -.29f, .16f), .075f, .025f));
        model.AddCape(rider.Hips, .21f, .44f, cape);

        model.Add(rider.RightHand, DarkWood).Limb(new(0, -.20f, 0), new(0, .42f, 0), .032f, .032f);
        model.Add(rider.RightHand, Iron).Box(new(0, .46f, 0), new(.115f, .115f, .19f), .035f);
        // The gold bands are .125 across against .115 for the iron head, so they stand out from
        // its surface.
        model.Add(rider.RightHand, Gold).Box(new(0, .46f, .165f), new(.125f, .125f, .022f), .02f);
        model.Add(rider.RightHand, Gold).Box(new(0, .46f, -.165f), new(.125f, .125f, .022f), .02f);
    }

    /// <summary>Adds the ram's curly wool and a saddle cloth.</summary>
    private static void AddWool(Model model, Frame barrel)
    {
        model.Add(barrel, Wool).Blend(.07f, wool =>
        {
            wool.Ellipsoid(new(0, .02f, -.02f), new(.25f, .22f, .35f));
            for (var i = 0; i < 5; i++)
            {
                // Five rows along the body, at -.30, -.155, -.01, .135 and .28.
                var along = -.30f + i * .145f;
                // Narrows the rows towards the ends like an ellipse with a half length of .4:
                // about .245 in the middle and .162 at the first row. The floor of .2 is not
                // reached by these rows; it keeps the root valid if a row is moved beyond about
                // .36.
                var around = .245f * MathF.Sqrt(MathF.Max(.2f, 1 - along * along / .16f));
                for (var j = 0; j < 7; j++)
                {
                    // Angle 0 is the top of the back. Even rows run from -120 to 120 degrees in
                    // steps of 40, which leaves the belly bare, and odd rows are shifted by 20 so
                    // that their tufts fall between those of their neighbours.
                    var (sine, cosine) = MathF.SinCos((j * 40 - 120 + i % 2 * 20) * MathF.PI / 180);
                    wool.Ball(new(sine * around, .03f + cosine * around * .85f, along - .02f), .085f);
                }
            }
        });
        model.Add(barrel, Team).Taper(new(0, .03f, -.04f), new(.30f, .21f, .20f), .84f, .9f, .07f);
        model.Add(barrel, Gold).Box(new(0, -.165f, -.04f), new(.31f, .03f, .21f), .02f);
    }

    private static void AddHead(Model model, Frame head)
    {
        model.Add(head, DarkLeather).Blend(.07f, skull => skull.Ellipsoid(default, new(.15f, .16f, .16f)).Ellipsoid(new(0, -.07f, .13f), new(.11f, .10f, .12f)));
        model.Add(head, Gold).Plate(new(0, .07f, .125f), Outline.Of(-.09f, .10f, .09f, .10f, .055f, -.04f, 0, -.10f, -.055f, -.04f), .026f, .012f, Turn.X(-38));
        foreach (var side in (float[])[1, -1])
        {
            model.Add(head, White).Ellipsoid(new(.10f * side, .035f, .115f), new(.036f, .038f, .03f)).In(Eye).Ellipsoid(new(.10f * side, .03f, .137f), new(.018f, .024f, .018f));
            // Ten points from Horn make one rope that thins from .072 at the root to .022 at the
            // tip.
            model.Add(head, Gold).Rope(.072f, .022f, [.. Enumerable.Range(0, 10).Select(i => Horn(i, side))]);
        }
    }

    /// <summary>Returns a point on the curl of a horn.</summary>
    private static Vector3 Horn(int i, float side)
    {
        // The angle falls from 100 degrees at point 0 to -242 at point 9, nearly a full turn that
        // goes back, down and forward again. Meanwhile the radius shrinks from .155 to .101 and
        // the point moves outwards from .15 to .294, so the curl does not run into its own start.
        var (sine, cosine) = MathF.SinCos((100 - i * 38) * MathF.PI / 180);
        var curl = .155f - i * .006f;
        return new(side * (.15f + i * .016f), .06f + sine * curl, -.06f - cosine * curl);
    }
}
