namespace Taloran.Benchmarks;

internal static class Medians
{
    /// <summary>The median, which a few disturbed figures do not move.</summary>
    public static double Median(this List<double> figures)
    {
        figures.Sort();
        return figures[figures.Count / 2];
    }
}
