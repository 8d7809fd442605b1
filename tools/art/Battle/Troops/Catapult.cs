/*
 * Models a wheeled stone thrower with a fixed frame, a swinging arm and a crewman behind it. Build
 * turns the time in the attack into one arm angle, and AddArm draws the arm upright in a frame
 * already rotated by that angle, so it needs no knowledge of the motion. Release is shared by the
 * clip, the angle keys, the loaded stone and the crewman, which keeps them in step.
 */
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Catapult : Troop
{
    /// <summary>
    /// Loaded and Thrown are degrees about X, measured from an upright arm: negative leans it back,
    /// positive forward.
    /// </summary>
    private const float Release = 1.4f, Loaded = -62, Thrown = 45;

    /// <summary>
    /// Two samples sit just before Release, at 1.31 and 1.36, because the swing is over in .14
    /// seconds and wider spacing would skip it.
    /// </summary>
    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Siege.LoopSeconds(.9f, Soldier), 8),
        new(Act.Attack, 3, 0, .90f, 1.31f, 1.36f, Release, 1.85f, 2.20f, 2.55f),
    ];

    public override void BuildSign(Model model, Frame sign)
    {
        model.Add(sign, DarkWood).Ring(default, .115f, .03f, Turn.X(90)).Box(default, new(.11f, .018f, .018f), .008f).Box(default, new(.018f, .11f, .018f), .008f);
        model.Add(sign, TeamDark).Ball(default, .04f);
    }

    public override void BuildYard(Model model, Frame yard) => Siege.AddSpares(model, yard);

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        var attacking = moment.Act == Act.Attack;
        model.AddWheels(ground, .27f, .24f, moment);
        AddFrame(model, ground);
        // The arm is pulled back from -62 to -71 by .9, waits until 1.26, then swings 116 degrees
        // to 45 at Release. It returns to Loaded by 2.8 and rests there until the clip ends.
        var angle = attacking
            ? Siege.Between(moment.Seconds, (0, Loaded), (.9f, Loaded - 9), (1.26f, Loaded - 9), (Release, Thrown), (1.6f, Thrown), (2.8f, Loaded), (3, Loaded))
            : Loaded;
        // The pivot is the centre of the rope drum in AddFrame, so move both together. The stone
        // is gone from Release to the end of the attack.
        AddArm(model, ground.At(new(0, .36f, .08f), Turn.X(angle)), !attacking || moment.Seconds < Release);
        model.AddCrewman(ground, new(0, 0, -.62f), new(0, .20f, .30f), moment, attacking && moment.Seconds is >= Release and < 2 ? 1 : 0);
    }

    private static void AddFrame(Model model, Frame frame)
    {
        foreach (var side in (float[])[1, -1])
        {
            model.Add(frame, Wood).Box(new(.17f * side, .24f, 0), new(.045f, .055f, .42f), .015f);
            // The two struts meet at y .58, z .08, forming an A shape that carries the iron axle
            // just above.
            model.Add(frame, Wood).Limb(new(.17f * side, .26f, -.12f), new(.17f * side, .58f, .08f), .042f, .042f).Limb(new(.17f * side, .26f, .28f), new(.17f * side, .58f, .08f), .042f, .042f);
            model.Add(frame, Team).Plate(new(.225f * side, .36f, .08f), Outline.Of(-.17f, -.11f, .17f, -.11f, .03f, .20f, -.03f, .20f), .022f, .012f, Turn.Y(90));
        }

        model.Add(frame, DarkWood).Box(new(0, .24f, -.38f), new(.21f, .045f, .045f), .015f);
        model.Add(frame, Team).Box(new(0, .27f, .40f), new(.215f, .085f, .035f), .02f);
        model.Add(frame, Gold).Ball(new(0, .27f, .43f), .045f);
        model.Add(frame, Iron).Drum(new(0, .59f, .09f), .05f, .05f, .24f, .02f, Turn.Z(90));
        model.Add(frame, Rope).Drum(new(0, .36f, .08f), .075f, .075f, .13f, .03f, Turn.Z(90));
    }

    private static void AddArm(Model model, Frame arm, bool loaded)
    {
        model.Add(arm, Wood).Limb(default, new(0, .60f, 0), .05f, .042f);
        model.Add(arm, Rope).Drum(new(0, .42f, 0), .062f, .062f, .03f, .01f);
        // The cut is shifted towards +Z, which opens the cup on the side that faces up when the
        // arm leans back. The stone sits in that hollow.
        model.Add(arm, Team).Ellipsoid(new(0, .68f, .02f), new(.15f, .15f, .12f)).Subtract(bowl => bowl.Ellipsoid(new(0, .68f, .10f), new(.12f, .12f, .12f)));
        if (loaded)
            model.Add(arm, Stone).Ball(new(0, .68f, .09f), .125f);
    }
}
