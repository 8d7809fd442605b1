using Engine.Scenes;
using Taloran.Shared.Game.Presentation.Visibility;

namespace Taloran.Client.Game.Controllers;

/// <summary>Hides an entity that the player does not see.</summary>
public sealed class ToggleVisibilityController : Component, IVisibilityDelegate
{
    public void UpdateVisibility(bool visible, bool forcedVisibility) => Object.ActiveSelf = visible;
}
