using System.Numerics;

namespace Taloran.Art.Battle.Figures;

/// <summary>A walk cycle in which the feet do not slide: each stays on the ground while the body moves over it.</summary>
/// <param name="Step">How far a foot reaches in front of the body and behind it.</param>
/// <param name="Lift">How high a foot is lifted on its way forward.</param>
/// <param name="Contact">The fraction of the loop that a foot spends on the ground.</param>
public readonly record struct Gait(float Step, float Lift, float Contact = .5f)
{
    /// <summary>Returns how many seconds one walk cycle takes at the given speed, in world units per second.</summary>
    public float LoopSeconds(float speed, float scale = 1) => 2 * Step * scale / speed / Contact;

    /// <summary>The position of a foot at a phase of the loop, relative to its position at rest.</summary>
    public Vector3 Foot(float phase)
    {
        phase -= MathF.Floor(phase);
        if (phase < Contact)
            return new Vector3(0, 0, Step * (1 - 2 * phase / Contact));
        var air = (phase - Contact) / (1 - Contact);
        return new Vector3(0, Lift * MathF.Sin(air * MathF.PI), -Step * MathF.Cos(air * MathF.PI));
    }

    /// <summary>Animates a standing pose: the body rises over each foot, and each arm swings opposite to the leg on its side.</summary>
    public Pose Walk(Pose pose, float phase)
    {
        var (right, left) = (Foot(phase), Foot(phase + .5f));
        var swing = (right.Z - left.Z) / (2 * Step);
        var height = MathF.Abs(MathF.Sin(phase * MathF.Tau));
        return pose with
        {
            RightFoot = pose.RightFoot + right,
            LeftFoot = pose.LeftFoot + left,
            RightHand = pose.RightHand + new Vector3(0, -.02f * height, -.05f * swing),
            LeftHand = pose.LeftHand + new Vector3(0, -.02f * height, .05f * swing),
            Bob = pose.Bob + .04f * height,
            Twist = pose.Twist - 9 * swing,
            Lean = pose.Lean + 5,
        };
    }
}
