using Engine.Scenes;
using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Core;

/// <summary>Anything that takes part in a battle, such as troops, buildings, terrains and players.</summary>
public interface IEntity
{
    /// <summary>The scene object that the entity belongs to.</summary>
    SceneObject Object { get; }

    /// <summary>The entity's id within its world, or 0 if it does not have one yet.</summary>
    uint Id { get; set; }

    /// <summary>The entity's properties return their values at the current tick of this timeline.</summary>
    ITimeline Timeline { get; }

    /// <summary>The authored data from which the entity was created.</summary>
    EntityData EntityData { get; }

    /// <summary>The name of <see cref="EntityData"/>.</summary>
    string Key { get; }

    /// <summary>The name of the scene object.</summary>
    string Name { get; }

    /// <summary>The tick in which the entity was created.</summary>
    int BaseTick { get; }

    /// <summary>Fires when the entity is about to be destroyed. Does not fire if it is destroyed without a delay.</summary>
    ITrigger OnWillDestroy { get; }

    /// <summary>Raised with the scene object when the entity has left its registry.</summary>
    event Action<SceneObject>? OnRemovedFromState;

    /// <summary>Raised with the scene object when that object is destroyed.</summary>
    event Action<SceneObject>? OnDestroyed;

    /// <summary>The registry that contains the entity, or that last contained it.</summary>
    State State { get; set; }

    /// <summary>Returns a component on the same scene object, or null.</summary>
    T? GetComponent<T>() where T : class;

    /// <summary>Returns all components of this type on the same scene object.</summary>
    IEnumerable<T> GetComponents<T>() where T : class;

    /// <summary>
    /// Stops simulating the entity immediately and destroys its scene object after the given number of seconds. Castles keep their
    /// scene object.
    /// </summary>
    void Destroy(float delay);

    /// <summary>Sets the values that the entity has when it enters a registry.</summary>
    void ResetState();

    /// <summary>Whether the entity was created in the current tick.</summary>
    bool Starting { get; }

    /// <summary>Whether the timeline has reached <see cref="BaseTick"/>.</summary>
    bool Started { get; }

    /// <summary>
    /// Whether the timeline has reached the tick in which the entity joined the battle. Presentations receive entities some ticks earlier.
    /// </summary>
    bool Joined { get; }
}
