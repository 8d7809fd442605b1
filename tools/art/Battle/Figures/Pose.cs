using System.Numerics;

namespace Taloran.Art.Battle.Figures;

/// <summary>The posture of a figure. Feet are relative to the ground, hands to the hips. Angles are in degrees.</summary>
public sealed record Pose
{
    public Vector3 RightFoot { get; init; } = new(.105f, 0, 0);

    public Vector3 LeftFoot { get; init; } = new(-.105f, 0, 0);

    public Vector3 RightHand { get; init; } = new(.27f, .10f, .10f);

    public Vector3 LeftHand { get; init; } = new(-.27f, .10f, .10f);

    /// <summary>The direction of the weapon in the right hand.</summary>
    public Vector3 Weapon { get; init; } = new(.1f, 1, .25f);

    /// <summary>The direction that the shield or bow in the left hand faces.</summary>
    public Vector3 Guard { get; init; } = new(-.5f, .1f, 1);

    /// <summary>How far the hips are above their position at rest.</summary>
    public float Bob { get; init; }

    public float Lean { get; init; }

    public float Twist { get; init; }

    public float Nod { get; init; }

    /// <summary>How far the head is turned to the right.</summary>
    public float Look { get; init; }

    /// <summary>How far a bow is drawn, from 0 to 1.</summary>
    public float Draw { get; init; }

    /// <summary>Animates a waiting figure, which breathes and looks around.</summary>
    public Pose Idle(float phase)
    {
        var (sine, cosine) = MathF.SinCos(phase * MathF.Tau);
        return this with
        {
            Bob = Bob + .014f * cosine,
            Look = 17 * sine,
            RightHand = RightHand - new Vector3(0, .010f * cosine, 0),
            LeftHand = LeftHand - new Vector3(0, .010f * cosine, 0),
        };
    }

    /// <summary>Key-frame interpolation: returns the pose at a time, with smooth transitions between the given poses.</summary>
    public static Pose Between(float time, params ReadOnlySpan<(float Time, Pose Pose)> keys)
    {
        var (from, to, part) = Keys.Around(time, keys);
        return Mix(from, to, part * part * (3 - 2 * part));
    }

    private static Pose Mix(Pose a, Pose b, float part) => new()
    {
        RightFoot = Vector3.Lerp(a.RightFoot, b.RightFoot, part),
        LeftFoot = Vector3.Lerp(a.LeftFoot, b.LeftFoot, part),
        RightHand = Vector3.Lerp(a.RightHand, b.RightHand, part),
        LeftHand = Vector3.Lerp(a.LeftHand, b.LeftHand, part),
        Weapon = Vector3.Lerp(a.Weapon, b.Weapon, part),
        Guard = Vector3.Lerp(a.Guard, b.Guard, part),
        Bob = float.Lerp(a.Bob, b.Bob, part),
        Lean = float.Lerp(a.Lean, b.Lean, part),
        Twist = float.Lerp(a.Twist, b.Twist, part),
        Nod = float.Lerp(a.Nod, b.Nod, part),
        Look = float.Lerp(a.Look, b.Look, part),
        Draw = float.Lerp(a.Draw, b.Draw, part),
    };
}
