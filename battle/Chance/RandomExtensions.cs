using Engine;

namespace Taloran.Shared.Util;

public static class RandomExtensions
{
    private static Random Source => EngineHost.Current?.PickRandom ?? Random.Shared;

    /// <summary>Reservoir sampling: one of the items, each as likely as the others; the default when there are none.</summary>
    public static T? RandomElement<T>(this IEnumerable<T> items)
    {
        var chosen = default(T);
        var count = 0;
        foreach (var item in items)
        {
            if (Source.Next(++count) == 0)
                chosen = item;
        }
        return chosen;
    }

    /// <summary>Weighted reservoir sampling: one of the items, as likely as its weight says; the default when none has a weight above 0.</summary>
    public static T? RandomWeightedElement<T>(this IEnumerable<T> items, Func<T, int> weight)
    {
        var chosen = default(T);
        var total = 0;
        foreach (var item in items)
        {
            var own = Math.Max(0, weight(item));
            total += own;
            if (own > 0 && Source.Next(total) < own)
                chosen = item;
        }
        return chosen;
    }

    /// <summary>Shuffles the items, anew for each enumeration.</summary>
    public static IEnumerable<T> Randomize<T>(this IEnumerable<T> items) => items.OrderBy(static _ => Source.Next());
}
