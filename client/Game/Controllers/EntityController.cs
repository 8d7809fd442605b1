using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows an entity of the presented battle, which lies on the same object. It never changes the entity.</summary>
public abstract class EntityController<T> : Component where T : class, IEntity
{
    public T Entity => field ??= Require<T>();
}
