namespace Taloran.Shared.Util;

public static class Extensions
{
    /// <summary>The value that follows in an enumeration, and the first one after the last.</summary>
    public static T Next<T>(this T value) where T : struct, Enum
    {
        var values = Enum.GetValues<T>();
        return values[(Array.IndexOf(values, value) + 1) % values.Length];
    }

    /// <summary>The standard deviation; 0 for fewer than two values.</summary>
    public static float StdDev(this IReadOnlyCollection<float> values)
    {
        if (values.Count < 2)
            return 0;
        var mean = values.Average();
        return MathF.Sqrt(values.Average(value => (value - mean) * (value - mean)));
    }
}
