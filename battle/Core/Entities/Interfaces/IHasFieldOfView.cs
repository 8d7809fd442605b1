using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IHasFieldOfView : IHasTeam
{
    /// <summary>How far the entity can see, in world units.</summary>
    float FieldOfView { get; }

    /// <summary>The entities that are currently in view.</summary>
    LiveSet<IEntity> CurrentView { get; }
}

public static class HasFieldOfViewExtensions
{
    /// <summary>Adds an entity to the view and makes it visible to the observer's team.</summary>
    public static void AddToView(this IHasFieldOfView observer, IEntity entity)
    {
        if (observer.CurrentView.Add(entity) && entity is IHasVisibility seen)
            seen.AddViewer(observer.Team);
    }

    /// <summary>Removes an entity from the view. The observer's team may still see it through other observers.</summary>
    public static void RemoveFromView(this IHasFieldOfView observer, IEntity entity)
    {
        if (observer.CurrentView.Remove(entity) && entity is IHasVisibility seen)
            seen.RemoveViewer(observer.Team);
    }

    /// <summary>Returns the entities that an observer sees directly or through others, without duplicates.</summary>
    /// <param name="filter">Selects the entities to return.</param>
    /// <param name="recursive">Returns whether to search the view of an entity that the filter rejects.</param>
    public static IEnumerable<T> FindInFieldOfView<T>(this IHasFieldOfView observer, Predicate<T> filter, Predicate<T> recursive) where T : class
    {
        var (visited, found) = (new HashSet<object>(), new HashSet<object>());
        return Search(observer);

        IEnumerable<T> Search(IHasFieldOfView viewer)
        {
            if (!visited.Add(viewer))
                yield break;
            foreach (var entity in viewer.CurrentView)
            {
                if (entity is not T seen)
                    continue;
                if (filter(seen) && found.Add(seen))
                {
                    yield return seen;
                }
                else if (recursive(seen) && seen is IHasFieldOfView other)
                {
                    foreach (var further in Search(other))
                        yield return further;
                }
            }
        }
    }
}
