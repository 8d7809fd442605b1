using Engine;

namespace Taloran.Shared.Util;

public static class RandomExtensions
{
    private static Random PickRandom => EngineHost.Current?.ShuffleRandom ?? Random.Shared;

    /// <summary>Returns one of the items at random, or the default value if there are none. Uses reservoir sampling.</summary>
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

    /// <summary>
    /// Returns one of the items at random, with probabilities in proportion to their weights. Returns the default value if no weight is
    /// above 0. Uses weighted reservoir sampling.
    /// </summary>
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

    /// <summary>Returns the items in random order. Each enumeration shuffles them again.</summary>
    public static IEnumerable<T> Randomize<T>(this IEnumerable<T> items) => items.OrderBy(static _ => PickRandom.Next());
}
