using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IHasFieldOfView : IHasTeam
{
    /// <summary>How far it sees.</summary>
    float FieldOfView { get; }

    /// <summary>What it sees now.</summary>
    LiveSet<IEntity> CurrentView { get; }
}

public static class HasFieldOfViewExtensions
{
    /// <summary>Enters an entity into the view, which also makes it visible to the observer's side.</summary>
    public static void AddToView(this IHasFieldOfView observer, IEntity entity)
    {
        if (observer.CurrentView.Add(entity) && entity is IHasVisibility seen)
            seen.AddViewer(observer.Team);
    }

    /// <summary>Takes an entity out of the view; the observer's side may still see it through others.</summary>
    public static void RemoveFromView(this IHasFieldOfView observer, IEntity entity)
    {
        if (observer.CurrentView.Remove(entity) && entity is IHasVisibility seen)
            seen.RemoveViewer(observer.Team);
    }

    /// <summary>What an observer sees itself or through others, each thing once.</summary>
    /// <param name="filter">Chooses what is wanted.</param>
    /// <param name="recursive">Chooses, among all else, through whose eyes to look as well.</param>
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
