/*
 * Builds the model of a tower with a mounted bow for a given moment of its animation. Build adds
 * the tower in a fixed frame of its own and the bow in a frame derived from ground, so the bow can
 * turn while the tower stands still. The moment is reduced to one number, draw, which places the
 * bow tips, the string and the bolt.
 */
using Taloran.Art.Battle.Figures;
using Taloran.Art.Battle.Shapes;
using Taloran.Art.Battle.Troops;
using static Taloran.Art.Battle.Rendering.Palette;

namespace Taloran.Art.Battle.Buildings;

/// <summary>A square tower with a large bow that turns on its roof.</summary>
public sealed class Ballista : Actor
{
    /// <summary>
    /// Seconds into the attack at which the bolt leaves. The clip and the keys in Build share it,
    /// so that a frame falls on the shot.
    /// </summary>
    private const float Release = .6f;

    public override IReadOnlyList<Clip> Clips { get; } =
    [
        Clip.Even(Act.Idle, 1, 1),
        new(Act.Attack, 2.2f, 0, Release, .75f, 1.2f, 1.7f),
    ];

    protected override float Scale => 1.08f;

    protected override void Build(Model model, Frame ground, Moment moment)
    {
        AddTower(model);
        // The string is fully drawn outside an attack and before the release. Then it overshoots
        // to -.15, is at rest at .75 s and is drawn again at 1.7 s. These times also appear in the
        // Attack clip, so change both together.
        var draw = moment.Act != Act.Attack || moment.Seconds < Release ? 1 : Siege.Between(moment.Seconds, (Release, -.15f), (.75f, 0), (1.7f, 1), (2.2f, 1));
        AddBow(model, ground.At(new(0, .82f, 0), null, 1.12f), draw);
    }

    /// <summary>One corner of the tower faces the viewer. The tower therefore keeps its shape when the sprite is mirrored.</summary>
    private static void AddTower(Model model)
    {
        var frame = Frame.Facing(315, 1.08f);
        model.Add(frame, DarkStone).Box(new(0, .06f, 0), new(.48f, .08f, .48f), .05f);
        model.Add(frame, Wall).Taper(new(0, .40f, 0), new(.41f, .36f, .41f), .86f, .86f, .04f);
        model.Add(frame, DarkWall).Box(new(0, .77f, 0), new(.42f, .06f, .42f), .03f);
        var battlements = model.Add(frame, DarkWall);
        // Three battlements run along two opposite sides and include the corners. The other two
        // sides then need just their middle one, which the box adds.
        foreach (var side in (float[])[.34f, -.34f])
            battlements.Battlements(new(-.34f, .88f, side), new(.34f, .88f, side), 3, .08f).Box(new(side, .88f, 0), new(.08f, .088f, .08f), .02f);
        foreach (var turn in (float[])[0, 90])
        {
            var face = frame.At(default, Turn.Y(turn));
            model.Add(face, Team).Box(new(0, .42f, .385f), new(.16f, .22f, .02f), .015f, Turn.X(-8));
            model.Add(face, Gold).Ball(new(0, .46f, .40f), .06f);
        }
    }

    /// <param name="draw">How far the string is drawn: 1 before a shot, and slightly below 0 just after it.</param>
    private static void AddBow(Model model, Frame turret, float draw)
    {
        model.Add(turret, Iron).Drum(new(0, .10f, 0), .10f, .07f, .12f, .02f);
        var stock = turret.At(new(0, .30f, 0), Turn.X(8));
        model.Add(stock, Wood).Box(default, new(.065f, .055f, .46f), .02f);
        model.Add(stock, Team).Box(new(0, 0, .30f), new(.13f, .085f, .075f), .025f);
        model.Add(stock, Gold).Box(new(0, 0, -.42f), new(.09f, .07f, .05f), .02f);
        foreach (var side in (float[])[1, -1])
        {
            // At draw 1 the tip is at z .08 and the middle of the string at -.22, where the bolt's
            // tail lies. At draw -.15 they move forward to .149 and .171.
            var tip = new System.Numerics.Vector3(.46f * side, .02f, .14f - .06f * draw);
            model.Add(stock, Wood).Limb(new(.10f * side, .02f, .32f), new(.32f * side, .02f, .29f), .05f, .042f).Limb(new(.32f * side, .02f, .29f), tip, .042f, .026f);
            model.Add(stock, Cream).Limb(tip, new(0, .05f, .12f - .34f * draw), .013f, .013f);
        }

        // Without a full draw there is no bolt: it has been shot, or the string is still on its
        // way back.
        if (draw < 1)
            return;
        model.Add(stock, Cream).Limb(new(0, .085f, -.22f), new(0, .085f, .46f), .024f, .024f);
        model.Add(stock, Steel).Limb(new(0, .085f, .44f), new(0, .085f, .64f), .065f, .006f);
    }
}
