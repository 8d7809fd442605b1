/*
 * Builds the trebuchet's model for one moment of an animation, plus its barracks emblem and yard.
 * Build adds the wheels and the fixed frame, picks the arm's angle from the clip time, and hands
 * that pose to AddArm, which hangs the counterweight and, before Release, the sling with its
 * stone. The arm's keys, the attack clip's times and the stone's disappearance share Release, so
 * the throw stays in step.
 */
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Troops;

public sealed class Trebuchet : Troop
{
    /// <summary>
    /// Release is in seconds of the attack clip and must stay between the neighbouring arm keys at
    /// 1.15 and 1.6. Axle is the height of the pivot.
    /// </summary>
    private const float Release = 1.4f, Loaded = -128, Thrown = 8, Axle = .93f;

    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 2.4f, 4),
        Clip.Even(Act.Walk, Siege.LoopSeconds(.8f, Soldier), 8),
        new(Act.Attack, 3, 0, 1.22f, 1.31f, Release, 1.60f, 2.05f, 2.35f, 2.65f),
    ];

    public override void BuildSign(Model model, Frame sign)
    {
        model.Add(sign, DarkWood).Limb(new(-.13f, -.13f, 0), new(0, .08f, 0), .022f, .02f).Limb(new(.13f, -.13f, 0), new(0, .08f, 0), .022f, .02f);
        // The beam crosses x = 0 at a height of about .08, just where the two legs meet.
        model.Add(sign, Wood).Limb(new(-.15f, .0f, .02f), new(.11f, .14f, .02f), .018f, .024f);
        model.Add(sign, Team).Box(new(.12f, .07f, .03f), new(.045f, .05f, .02f), .012f);
    }

    /// <summary>
    /// The base method is not called, so the barrel and weapons of other barracks do not appear.
    /// </summary>
    public override void BuildYard(Model model, Frame yard) => Siege.AddSpares(model, yard);

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        var attacking = moment.Act == Act.Attack;
        model.AddWheels(ground, .27f, .30f, moment);
        AddFrame(model, ground);
        // The arm swings 14 past Thrown, settles back, and is at Loaded again by 2.9, so the clip
        // ends in its starting pose.
        var angle = attacking
            ? Siege.Between(moment.Seconds, (0, Loaded), (1.15f, Loaded), (Release, Thrown), (1.6f, Thrown + 14), (1.8f, Thrown), (2.9f, Loaded), (3, Loaded))
            : Loaded;
        // Passing 0 outside an attack keeps the time below Release, so the idle and walking
        // figures carry a stone.
        AddArm(model, ground, ground.At(new(0, Axle, 0), Turn.X(angle)), attacking ? moment.Seconds : 0);
        model.AddCrewman(ground, new(0, 0, -.80f), new(0, .16f, .28f), moment, attacking && moment.Seconds is >= Release and < 2 ? 1 : 0);
    }

    private static void AddFrame(Model model, Frame frame)
    {
        foreach (var side in (float[])[1, -1])
        {
            model.Add(frame, DarkWood).Box(new(.17f * side, .20f, 0), new(.045f, .05f, .46f), .015f);
            model.Add(frame, Wood).Limb(new(.18f * side, .20f, -.30f), new(.15f * side, .92f, 0), .046f, .04f).Limb(new(.18f * side, .20f, .30f), new(.15f * side, .92f, 0), .046f, .04f);
            model.Add(frame, DarkWood).Limb(new(.18f * side, .50f, -.16f), new(.18f * side, .50f, .16f), .034f, .034f);
        }

        model.Add(frame, Wood).Box(new(0, .20f, -.42f), new(.21f, .045f, .045f), .015f);
        model.Add(frame, Team).Box(new(0, .24f, .44f), new(.215f, .085f, .035f), .02f);
        model.Add(frame, Gold).Ball(new(0, .24f, .47f), .045f);
        model.Add(frame, Gold).Drum(new(0, Axle, 0), .05f, .05f, .22f, .02f, Turn.Z(90));
    }

    private static void AddArm(Model model, Frame ground, Frame arm, float seconds)
    {
        model.Add(arm, Wood).Limb(new(0, -.26f, 0), new(0, .72f, 0), .058f, .030f);
        model.Add(arm, Rope).Drum(new(0, .25f, 0), .056f, .054f, .03f, .01f);

        // The counterweight always hangs straight down.
        var weight = ground.At(ground.LocalPoint(arm.Point(new(0, -.26f, 0))));
        model.Add(weight, Team).Taper(new(0, -.16f, 0), new(.125f, .145f, .14f), 1.15f, 1.15f, .03f);
        model.Add(weight, Gold).Box(new(0, -.06f, 0), new(.148f, .024f, .168f), .015f);
        model.Add(weight, Iron).Ball(new(0, -.01f, 0), .06f);

        if (seconds >= Release)
            return;
        var tip = ground.LocalPoint(arm.Point(new(0, .72f, 0)));
        // After 1.2 the stone trails the tip on the other side. Before that it rests: at Loaded
        // the tip is about .49 high, and .49 - .16 would be .33, so the minimum of .34 applies.
        var stone = seconds > 1.2f ? tip + new System.Numerics.Vector3(0, -.12f, -.18f) : tip with { Y = MathF.Max(.34f, tip.Y - .16f), Z = tip.Z + .12f };
        model.Add(ground, Rope).Limb(tip, stone, .014f, .014f);
        model.Add(ground, Stone).Ball(stone, .105f);
    }
}
