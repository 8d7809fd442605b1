namespace Taloran.Benchmarks;

internal static class Medians
{
    /// <summary>The middle of a list of figures, which a few disturbed ones do not move.</summary>
    public static double Median(this List<double> figures)
    {
        figures.Sort();
        return figures[figures.Count / 2];
    }
}
