using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>An entity that earns a resource for its team at regular intervals.</summary>
public interface IResourceCollector : IHasTeam
{
    /// <summary>The maximum number of collections. <see cref="int.MaxValue"/> means no limit.</summary>
    int CollectionLimit { get; }

    /// <summary>The time since the last collection, in seconds.</summary>
    float CollectionTime { get; set; }

    /// <summary>The time between two collections, in seconds.</summary>
    float CollectionDuration { get; }

    /// <summary>The income from each collection.</summary>
    Resource CollectionResource { get; }

    /// <summary>Fires on each collection, with the amount.</summary>
    ITrigger<int> OnCollect { get; }
}

public static class CollectorExtensions
{
    /// <summary>Returns the progress towards the next collection, from 0 to 1.</summary>
    public static float CollectionRatio(this IResourceCollector collector) => collector.CollectionTime / collector.CollectionDuration;

    public static bool HasLimitedCollection(this IResourceCollector collector) => collector.CollectionLimit != int.MaxValue;
}
