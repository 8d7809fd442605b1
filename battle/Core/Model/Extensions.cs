namespace Taloran.Shared.Util;

public static class Extensions
{
    /// <summary>Returns the next value of an enumeration. After the last value, returns the first.</summary>
    public static T Next<T>(this T value) where T : struct, Enum
    {
        var values = Enum.GetValues<T>();
        return values[(Array.IndexOf(values, value) + 1) % values.Length];
    }

    /// <summary>Returns the standard deviation, or 0 for fewer than two values.</summary>
    public static float StdDev(this IReadOnlyCollection<float> values)
    {
        if (values.Count < 2)
            return 0;
        var mean = values.Average();
        return MathF.Sqrt(values.Average(value => (value - mean) * (value - mean)));
    }
}
