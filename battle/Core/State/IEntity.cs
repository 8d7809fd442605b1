using Engine.Scenes;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Core;

/// <summary>Any object of a battle.</summary>
public interface IEntity
{
    /// <summary>The scene object that carries the entity.</summary>
    SceneObject Object { get; }

    /// <summary>The number of the entity within its world; 0 until it has one.</summary>
    uint Id { get; set; }

    /// <summary>The clock that the entity's properties follow.</summary>
    ITimeline Timeline { get; }

    /// <summary>What the entity was made from.</summary>
    EntityData EntityData { get; }

    /// <summary>The name of <see cref="EntityData"/>.</summary>
    string Key { get; }

    /// <summary>The name of the scene object.</summary>
    string Name { get; }

    /// <summary>The tick in which the entity was made.</summary>
    int BaseTick { get; }

    /// <summary>Fires when the entity is about to vanish; nothing fires when it is destroyed without delay.</summary>
    ITrigger OnWillDestroy { get; }

    /// <summary>Raised with the scene object when the entity has left its registry.</summary>
    event Action<SceneObject>? OnRemovedFromState;

    /// <summary>Raised with the scene object when that is destroyed.</summary>
    event Action<SceneObject>? OnDestroyed;

    /// <summary>The registry that holds the entity, or held it last.</summary>
    State State { get; set; }

    /// <summary>A component on the same scene object, or null.</summary>
    T? GetComponent<T>() where T : class;

    /// <summary>All components of a type on the same scene object.</summary>
    IEnumerable<T> GetComponents<T>() where T : class;

    /// <summary>
    /// Ends the entity: it gets no more calls from now on. With a delay it also leaves its registry at once, and its
    /// scene object goes after that many seconds.
    /// </summary>
    void Destroy(float delay);

    /// <summary>Gives the entity the values with which it enters a registry.</summary>
    void ResetState();

    /// <summary>Whether this is the entity's first tick.</summary>
    bool Starting { get; }

    /// <summary>Whether the entity's first tick has come.</summary>
    bool Started { get; }

    /// <summary>Whether the timeline has reached the tick in which the entity joined the battle. Presentations receive entities some ticks earlier.</summary>
    bool Joined { get; }
}
