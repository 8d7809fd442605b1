using Engine.Scenes;

namespace Taloran.Shared.Game.Core;

public static class EntityExtensions
{
    /// <summary>The first component of a type that any of the entities carries, or null.</summary>
    public static T? GetComponent<T>(this IEnumerable<IEntity> entities) where T : class => entities.GetAllComponents<T>().FirstOrDefault();

    /// <summary>All components of a type that the entities carry, entity by entity; those that are gone carry none.</summary>
    public static IEnumerable<T> GetAllComponents<T>(this IEnumerable<IEntity> entities) where T : class =>
        entities.Where(static entity => entity.Exists()).SelectMany(static entity => entity.GetComponents<T>());
}
