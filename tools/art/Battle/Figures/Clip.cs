namespace Taloran.Art.Battle.Figures;

public enum Act
{
    Idle,
    Walk,
    Attack,
}

/// <summary>A looped movement, drawn as a few frames.</summary>
/// <param name="Length">Seconds of one loop.</param>
/// <param name="Starts">The second at which each frame appears.</param>
public sealed record Clip(Act Act, float Length, params float[] Starts)
{
    /// <summary>A clip whose frames all last equally long.</summary>
    public static Clip Even(Act act, float length, int frames) => new(act, length, [.. Enumerable.Range(0, frames).Select(i => length * i / frames)]);

    public IEnumerable<Moment> Moments => Starts.Select(s => new Moment(Act, s, s / Length));
}

/// <summary>One instant of a clip.</summary>
/// <param name="Phase">The part of the loop that has passed.</param>
public readonly record struct Moment(Act Act, float Seconds, float Phase)
{
    /// <summary>Swings once to and fro in every loop.</summary>
    public float Sway => MathF.Sin(Phase * MathF.Tau);
}
