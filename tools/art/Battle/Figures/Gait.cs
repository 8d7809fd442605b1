using System.Numerics;

namespace Taloran.Art.Battle.Figures;

/// <summary>A walk cycle without foot sliding: feet stand still on the ground while the body passes over them.</summary>
/// <param name="Step">How far a foot reaches before and behind the body.</param>
/// <param name="Lift">How high it is carried forward.</param>
/// <param name="Contact">Part of the loop that it spends on the ground.</param>
public readonly record struct Gait(float Step, float Lift, float Contact = .5f)
{
    /// <summary>Seconds of one loop at a speed in world units, for a figure of a given scale.</summary>
    public float LoopSeconds(float speed, float scale = 1) => 2 * Step * scale / speed / Contact;

    /// <summary>Where a foot is, from its rest, at a phase of the loop.</summary>
    public Vector3 Foot(float phase)
    {
        phase -= MathF.Floor(phase);
        if (phase < Contact)
            return new Vector3(0, 0, Step * (1 - 2 * phase / Contact));
        var air = (phase - Contact) / (1 - Contact);
        return new Vector3(0, Lift * MathF.Sin(air * MathF.PI), -Step * MathF.Cos(air * MathF.PI));
    }

    /// <summary>Lets a standing pose walk: the body rises over each foot and the hands swing against the feet.</summary>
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
