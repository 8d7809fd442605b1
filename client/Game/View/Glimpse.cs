using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.Cameras;

namespace Taloran.Client.Game.View;

/// <summary>
/// Draws a sprite a second time, above the fog that covers it, so that players can see it faintly through the clouds.
/// </summary>
public sealed class Glimpse : Component
{
    [Authored] private SpriteRenderer _source = null!;

    /// <summary>The opacity of the sprite where the fog is densest.</summary>
    [Authored] private float _share;

    private SpriteRenderer _renderer = null!;

    protected override void OnCreated() => _renderer = Require<SpriteRenderer>();

    protected override void OnLateFrame()
    {
        var cover = _source.Enabled && FogView.Find(Host) is { } fog ? fog.CoverAt(Object.Position) : 0;
        _renderer.Enabled = cover > 0;
        (_renderer.Sprite, _renderer.FlipX, _renderer.Color) = (_source.Sprite, _source.FlipX, Color.White.WithAlpha(cover * _share));
    }
}
