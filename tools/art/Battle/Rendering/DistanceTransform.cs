namespace Taloran.Art.Battle.Rendering;

/// <summary>Euclidean distance transform: finds the distance from every sample of a grid to the nearest marked one.</summary>
public static class DistanceTransform
{
    /// <summary>The value of unmarked samples before the transform. Marked ones are 0.</summary>
    public const float Unmarked = 1e9f;

    /// <summary>Replaces each sample with its squared distance to the nearest marked one. Processes the columns first, then the rows.</summary>
    public static void Apply(float[] samples, int width, int height)
    {
        var longest = Math.Max(width, height);
        var (line, result, corners, bounds) = (new float[longest], new float[longest], new int[longest], new float[longest + 1]);
        for (var x = 0; x < width; x++)
        {
            for (var y = 0; y < height; y++)
                line[y] = samples[y * width + x];
            Apply(line.AsSpan(0, height), result, corners, bounds);
            for (var y = 0; y < height; y++)
                samples[y * width + x] = result[y];
        }

        for (var y = 0; y < height; y++)
        {
            var row = samples.AsSpan(y * width, width);
            row.CopyTo(line);
            Apply(line.AsSpan(0, width), row, corners, bounds);
        }
    }

    /// <summary>Each sample is the vertex of a parabola. The result is the lower envelope of all parabolas.</summary>
    private static void Apply(ReadOnlySpan<float> line, Span<float> result, int[] corners, float[] bounds)
    {
        var last = 0;
        corners[0] = 0;
        (bounds[0], bounds[1]) = (float.MinValue, float.MaxValue);
        for (var i = 1; i < line.Length; i++)
        {
            var crossing = FindCrossing(line, corners[last], i);
            while (crossing <= bounds[last])
                crossing = FindCrossing(line, corners[--last], i);
            corners[++last] = i;
            (bounds[last], bounds[last + 1]) = (crossing, float.MaxValue);
        }

        for (var (i, k) = (0, 0); i < line.Length; i++)
        {
            while (bounds[k + 1] < i)
                k++;
            result[i] = (i - corners[k]) * (i - corners[k]) + line[corners[k]];
        }
    }

    private static float FindCrossing(ReadOnlySpan<float> line, int a, int b) =>
        (line[b] + (float)b * b - (line[a] + (float)a * a)) / (2 * (b - a));
}
