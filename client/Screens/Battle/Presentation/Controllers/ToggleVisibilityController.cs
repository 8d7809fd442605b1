using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Shared.Game.Presentation.Visibility;

namespace Taloran.Client.Game.Controllers;

/// <summary>Hides an entity that the fog covers. One that is seen through the fog stands out of it.</summary>
public sealed class ToggleVisibilityController : Component, IVisibilityDelegate
{
    [Authored(Optional = true)] private SpriteRenderer? _body = null;
    [Authored(Optional = true)] private int _layerAboveFog;

    private int _layer;

    public void UpdateVisibility(bool visible, bool forcedVisibility)
    {
        Object.ActiveSelf = visible;
        if (_body != null)
            _body.Layer = forcedVisibility ? _layerAboveFog : _layer;
    }

    protected override void OnCreated() => _layer = _body?.Layer ?? 0;
}
