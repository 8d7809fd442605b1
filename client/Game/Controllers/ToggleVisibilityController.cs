using Engine.Scenes;
using Taloran.Client.Game.Cameras;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Presentation.Visibility;

namespace Taloran.Client.Game.Controllers;

/// <summary>Hides an entity that the player does not see. At the hem of the fog the clouds decide: whoever stands on clear ground is shown.</summary>
public sealed class ToggleVisibilityController : Component, IVisibilityDelegate
{
    public void UpdateVisibility(bool visible, bool forcedVisibility) =>
        Object.ActiveSelf = visible || FogView.Find(Host)?.Covers(Require<IPositionable>().Position) == false;
}
