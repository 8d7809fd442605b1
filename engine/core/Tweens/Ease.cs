namespace Engine.Tweens;

/// <summary>Easing functions, which lead from 0 to 1. "In" starts slowly, and "Out" ends slowly.</summary>
public static class Ease
{
    private const float Overshoot = 1.7f;

    public static float Linear(float t) => t;

    public static float SineIn(float t) => 1 - MathF.Cos(t * MathF.PI / 2);

    public static float SineOut(float t) => MathF.Sin(t * MathF.PI / 2);

    public static float SineInOut(float t) => (1 - MathF.Cos(t * MathF.PI)) / 2;

    public static float QuadIn(float t) => t * t;

    public static float QuadOut(float t) => 1 - QuadIn(1 - t);

    public static float QuadInOut(float t) => Both(QuadIn, t);

    public static float CubicIn(float t) => t * t * t;

    public static float CubicOut(float t) => 1 - CubicIn(1 - t);

    public static float CubicInOut(float t) => Both(CubicIn, t);

    public static float QuartIn(float t) => t * t * t * t;

    public static float QuartOut(float t) => 1 - QuartIn(1 - t);

    public static float ExpoIn(float t) => t <= 0 ? 0 : MathF.Pow(2, 10 * (t - 1));

    public static float ExpoOut(float t) => 1 - ExpoIn(1 - t);

    /// <summary>Moves back a little before it starts.</summary>
    public static float BackIn(float t) => Back(t, Overshoot);

    /// <summary>Overshoots the target and comes back.</summary>
    public static float BackOut(float t) => 1 - Back(1 - t, Overshoot);

    /// <summary>Overshoots by a chosen amount. <see cref="BackOut"/> uses 1.7, which overshoots by a tenth of the distance.</summary>
    public static Func<float, float> BackOutBy(float overshoot) => t => 1 - Back(1 - t, overshoot);

    public static float BounceIn(float t) => 1 - BounceOut(1 - t);

    /// <summary>Falls onto the target and bounces three times. Each bounce takes half as long as the one before.</summary>
    public static float BounceOut(float t)
    {
        const float Fall = 1 / 2.75f;
        var (top, half) = (0f, Fall);
        while (t > top + half && half > Fall / 8)
        {
            top += half * 1.5f;
            half /= 2;
        }
        return 1 - (half * half - (t - top) * (t - top)) / (Fall * Fall);
    }

    private static float Back(float t, float overshoot) => t * t * ((overshoot + 1) * t - overshoot);

    private static float Both(Func<float, float> ease, float t) => t < 0.5f ? ease(2 * t) / 2 : 1 - ease(2 - 2 * t) / 2;
}
