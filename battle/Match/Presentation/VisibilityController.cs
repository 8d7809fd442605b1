using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Presentation.Visibility;

/// <summary>A component that needs to know whether the player sees the entity on its object.</summary>
public interface IVisibilityDelegate
{
    /// <param name="visible">Whether the player sees the entity.</param>
    /// <param name="forcedVisibility">Whether the player sees the entity even though their team does not.</param>
    void UpdateVisibility(bool visible, bool forcedVisibility);
}

/// <summary>Fog of war: tells the components of each entity whether the player sees the entity.</summary>
public sealed class VisibilityController : Component
{
    private PresentationState? _state;
    private PresentationClock? _clock;

    /// <summary>Whether the player sees all entities.</summary>
    public bool AlwaysVisible
    {
        get;
        set
        {
            field = value;
            UpdateVisibilities(0);
        }
    }

    public void Bind(PresentationState state, PresentationClock clock)
    {
        (_state, _clock) = (state, clock);
        state.OnAddedEntity += UpdateVisibility;
        clock.OnTickStarted += UpdateVisibilities;
    }

    protected override void OnDestroyed()
    {
        if (_state == null)
            return;
        _state.OnAddedEntity -= UpdateVisibility;
        _clock!.OnTickStarted -= UpdateVisibilities;
    }

    private void UpdateVisibilities(int tick)
    {
        if (_state == null)
            return;
        foreach (var entity in _state.Get<IHasVisibility>())
            UpdateVisibility(entity);
    }

    private void UpdateVisibility(IEntity entity)
    {
        // Dying entities keep their visibility.
        if (entity is not IHasVisibility target || entity.OnWillDestroy.Triggered)
            return;
        var seen = target.VisibleBy(Team.Home);
        var forced = AlwaysVisible || target.AlwaysVisible;
        var components = entity.Object.Components;
        for (var i = 0; i < components.Count; i++)
            (components[i] as IVisibilityDelegate)?.UpdateVisibility(seen || forced, forced && !seen);
    }
}
