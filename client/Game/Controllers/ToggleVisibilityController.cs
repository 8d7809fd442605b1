using Engine.Scenes;
using Taloran.Client.Game.Cameras;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Presentation.Visibility;

namespace Taloran.Client.Game.Controllers;

/// <summary>
/// Hides an entity that the player does not see, but only where clouds cover it. At the edge of the fog, it can stay visible.
/// </summary>
public sealed class ToggleVisibilityController : Component, IVisibilityDelegate
{
    public void UpdateVisibility(bool visible, bool forcedVisibility) =>
        Object.ActiveSelf = visible || FogView.Find(Host)?.Covers(Require<IPositionable>().Position) == false;
}
