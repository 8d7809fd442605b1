using Engine.Scenes;

namespace Taloran.Shared.Game.Core;

public static class EntityExtensions
{
    /// <summary>Returns the first component of this type on any of the entities, or null.</summary>
    public static T? GetComponent<T>(this IEnumerable<IEntity> entities) where T : class => entities.GetAllComponents<T>().FirstOrDefault();

    /// <summary>Returns all components of this type on the entities, in the order of the entities. Skips destroyed entities.</summary>
    public static IEnumerable<T> GetAllComponents<T>(this IEnumerable<IEntity> entities) where T : class =>
        entities.Where(static entity => entity.Exists()).SelectMany(static entity => entity.GetComponents<T>());
}
