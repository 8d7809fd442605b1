namespace Taloran.Benchmarks;

internal static class Medians
{
    /// <summary>Returns the median, on which a few outliers have little effect. Sorts the list.</summary>
    public static double Median(this List<double> figures)
    {
        figures.Sort();
        return figures[figures.Count / 2];
    }
}
