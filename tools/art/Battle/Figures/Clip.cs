namespace Taloran.Art.Battle.Figures;

public enum Act
{
    Idle,
    Walk,
    Attack,
}

/// <summary>A looping animation, drawn as a few frames.</summary>
/// <param name="Length">Length of the loop in seconds.</param>
/// <param name="Starts">The time in seconds at which each frame appears.</param>
public sealed record Clip(Act Act, float Length, params float[] Starts)
{
    /// <summary>Creates a clip whose frames all have the same length.</summary>
    public static Clip Even(Act act, float length, int frames) => new(act, length, [.. Enumerable.Range(0, frames).Select(i => length * i / frames)]);

    public IEnumerable<Moment> Moments => Starts.Select(s => new Moment(Act, s, s / Length));
}

/// <param name="Phase">The fraction of the loop that has passed.</param>
public readonly record struct Moment(Act Act, float Seconds, float Phase)
{
    /// <summary>Swings back and forth once per loop, between -1 and 1.</summary>
    public float Sway => MathF.Sin(Phase * MathF.Tau);
}
