using Engine.Scenes;
using Taloran.Shared.Game.Core;

namespace Taloran.Client.Game.Controllers;

/// <summary>
/// Shows an entity of the displayed battle. The entity is a component of the same object. Controllers never change the entity.
/// </summary>
public abstract class EntityController<T> : Component where T : class, IEntity
{
    public T Entity => field ??= Require<T>();
}
