namespace Taloran.Art.Battle.Figures;

/// <summary>Finds the key frames before and after a time.</summary>
public static class Keys
{
    /// <returns>The values of both key frames, and the position between them, from 0 to 1.</returns>
    public static (T From, T To, float Part) Around<T>(float time, ReadOnlySpan<(float Time, T Value)> keys)
    {
        var next = 1;
        while (next < keys.Length - 1 && time > keys[next].Time)
            next++;
        var (from, to) = (keys[next - 1], keys[next]);
        return (from.Value, to.Value, Math.Clamp((time - from.Time) / (to.Time - from.Time), 0, 1));
    }
}
