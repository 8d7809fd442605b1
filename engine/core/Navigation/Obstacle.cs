/*
 * Registers a circle with its scene's navigation while enabled; each registration or removal
 * discards the flow field there.
 */
using Engine.Scenes;

namespace Engine.Navigation;

/// <summary>A round obstacle on the field. Agents walk around it.</summary>
public sealed class Obstacle : Component
{
    public float Radius { get; set; } = 1;

    protected internal override void OnEnabled() => Scene.Navigation.Add(this);

    protected internal override void OnDisabled() => Scene.Navigation.Remove(this);

    protected internal override void OnSceneChanged(Scene previous)
    {
        // False means it was not registered, so it stays out here too.
        if (!previous.Navigation.Remove(this))
            return;
        Scene.Navigation.Add(this);
    }
}
