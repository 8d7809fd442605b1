using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>Something that earns its side a resource at regular times.</summary>
public interface IResourceCollector : IHasTeam
{
    /// <summary>How many times it collects; <see cref="int.MaxValue"/> when there is no end.</summary>
    int CollectionLimit { get; }

    /// <summary>The seconds since it last collected.</summary>
    float CollectionTime { get; set; }

    /// <summary>The seconds from one collection to the next.</summary>
    float CollectionDuration { get; }

    /// <summary>What each collection earns.</summary>
    Resource CollectionResource { get; }

    /// <summary>Fires on each collection with the amount.</summary>
    ITrigger<int> OnCollect { get; }
}

public static class CollectorExtensions
{
    /// <summary>How near the next collection is, from 0 to 1.</summary>
    public static float CollectionRatio(this IResourceCollector collector) => collector.CollectionTime / collector.CollectionDuration;

    public static bool HasLimitedCollection(this IResourceCollector collector) => collector.CollectionLimit != int.MaxValue;
}
