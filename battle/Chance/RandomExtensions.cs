using Engine;

namespace Taloran.Shared.Util;

public static class RandomExtensions
{
    private static Random PickRandom => EngineHost.Current?.ShuffleRandom ?? Random.Shared;

    /// <summary>Reservoir sampling: one of the items, each as likely as the others; the default when there are none.</summary>
    public static T? RandomElement<T>(this IEnumerable<T> items)
    {
        var chosen = default(T);
        var count = 0;
        foreach (var item in items)
        {
            if (PickRandom.Next(++count) == 0)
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
            var itemWeight = Math.Max(0, weight(item));
            total += itemWeight;
            if (itemWeight > 0 && PickRandom.Next(total) < itemWeight)
                chosen = item;
        }
        return chosen;
    }

    /// <summary>Shuffles the items, anew for each enumeration.</summary>
    public static IEnumerable<T> Randomize<T>(this IEnumerable<T> items) => items.OrderBy(static _ => PickRandom.Next());
}
