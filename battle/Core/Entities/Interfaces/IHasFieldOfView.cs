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
}
