using System.Numerics;
using Taloran.Art.Battle.Rendering;
using Taloran.Art.Battle.Shapes;

namespace Taloran.Art.Battle.Figures;

/// <param name="Bulk">Width of the body, as a multiple of a common soldier's.</param>
public sealed record Clothes(
    Material Tunic, Material Sleeves, Material Trousers, Material Boots, Material Gloves,
    float Bulk = 1, bool HasLegs = true, bool ShowsFace = true);

/// <summary>A person with a big head and big hands, and the frames that equipment is attached to.</summary>
public sealed class Figure
{
    private const float Arm = .17f;

    private readonly Model _model;

    public Figure(Model model, Frame ground, Pose pose, Clothes clothes)
    {
        _model = model;
        Hips = ground.At(new Vector3(0, .27f + pose.Bob, 0), Turn.Y(pose.Twist) * Turn.X(pose.Lean));
        Head = Hips.At(new Vector3(0, .475f, .015f), Turn.Y(pose.Look - pose.Twist * .7f) * Turn.X(pose.Nod - pose.Lean * .8f - 15));
        if (clothes.HasLegs)
        {
            AddLeg(ground, pose.RightFoot, pose.Bob, .09f * clothes.Bulk, clothes);
            AddLeg(ground, pose.LeftFoot, pose.Bob, -.09f * clothes.Bulk, clothes);
        }

        AddBody(clothes);
        var right = AddArm(pose.RightHand, 1, clothes);
        var left = AddArm(pose.LeftHand, -1, clothes);
        RightHand = Hips.At(right, Turn.Upright(TurnIntoView(pose.Weapon), new Vector3(0, -.3f, 1)));
        LeftHand = Hips.At(left, Turn.Upright(pose.Guard, Vector3.UnitY));
        AddHead(model, Head, clothes.ShowsFace);
    }

    public Frame Hips { get; }

    public Frame Head { get; }

    /// <summary>The up axis of this frame runs along the weapon.</summary>
    public Frame RightHand { get; }

    /// <summary>The up axis of this frame points in the direction that the shield faces.</summary>
    public Frame LeftHand { get; }

    public static void AddHead(Model model, Frame head, bool showFace = true)
    {
        model.Add(head, Palette.Skin).Ellipsoid(default, new(.232f, .215f, .218f));
        if (!showFace)
            return;
        foreach (var side in (ReadOnlySpan<float>)[1, -1])
        {
            model.Add(head, Palette.Eye).Ellipsoid(new(.088f * side, -.008f, .198f), new(.032f, .050f, .022f))
                .In(Palette.White).Ellipsoid(new(.088f * side - .01f, .016f, .217f), new(.011f, .014f, .008f));
        }

        model.Add(head, Palette.Skin).Ellipsoid(new(0, -.045f, .222f), new(.032f, .026f, .026f));
    }

    private void AddLeg(Frame ground, Vector3 foot, float bob, float hip, Clothes clothes)
    {
        _model.Add(ground, clothes.Trousers).Limb(new(hip, .27f + bob, 0), foot + new Vector3(0, .10f, 0), .078f * clothes.Bulk, .07f);
        // The toes of a lifted foot point down behind the body and up in front of it.
        var tip = Turn.X(foot.Y * (foot.Z < 0 ? 220 : -90));
        _model.Add(ground, clothes.Boots).Ellipsoid(foot + new Vector3(0, .072f, .035f), new(.088f, .078f, .125f), tip);
    }

    private void AddBody(Clothes clothes)
    {
        var bulk = clothes.Bulk;
        _model.Add(Hips, clothes.Tunic).Blend(.08f, body => body
            .Drum(new(0, .02f, 0), .205f * bulk, .15f * bulk, .085f, .03f)
            .Ellipsoid(new(0, .16f, 0), new(.195f * bulk, .15f, .16f * bulk)));
        _model.Add(Hips, Palette.Leather).Drum(new(0, .075f, 0), .186f * bulk, .182f * bulk, .026f, .012f);
        _model.Add(Hips, Palette.Gold).Box(new(0, .075f, .185f * bulk), new(.036f, .034f, .014f), .01f);
    }

    /// <summary>
    /// Inverse kinematics: bends the elbow so that the hand reaches its target, or gets as close as the arm allows.
    /// Returns the position of the hand.
    /// </summary>
    private Vector3 AddArm(Vector3 hand, float side, Clothes clothes)
    {
        var shoulder = new Vector3(.185f * side * clothes.Bulk, .215f, 0);
        var reach = hand - shoulder;
        var length = MathF.Min(reach.Length(), 2 * Arm - .01f);
        var along = Vector3.Normalize(reach);
        hand = shoulder + along * length;
        var outward = new Vector3(.9f * side, -.7f, -.35f);
        outward = Vector3.Normalize(outward - Vector3.Dot(outward, along) * along);
        var elbow = (shoulder + hand) / 2 + outward * MathF.Sqrt(Arm * Arm - length * length / 4);
        _model.Add(Hips, clothes.Sleeves)
            .Limb(shoulder, elbow, .082f * clothes.Bulk, .064f)
            .Limb(elbow, hand, .064f, .055f);
        _model.Add(Hips, clothes.Gloves).Ball(hand, .076f);
        return hand;
    }

    /// <summary>
    /// Turns a weapon partly sideways if it points towards or away from the viewer. Otherwise, it would hardly be visible.
    /// </summary>
    private Vector3 TurnIntoView(Vector3 weapon)
    {
        var direction = Hips.Direction(Vector3.Normalize(weapon));
        var towards = Vector3.Dot(direction, View.Forward);
        return Hips.LocalDirection(direction - View.Forward * (towards * (.55f + .38f * towards * towards)));
    }
}
