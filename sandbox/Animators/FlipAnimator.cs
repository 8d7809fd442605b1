using Engine.Graphics;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Shared.Game.Entities;

namespace Taloran.Sample.Animators;

/// <summary>Replaces the animation of a troop with a still image if there is one.</summary>
public sealed class FlipAnimator : Component
{
    private TroopAnimator? _animator;

    protected override void OnCreated() => _animator = Object.GetBelow<TroopAnimator>(includeInactive: true);

    protected override void OnLateFrame()
    {
        if (_animator == null)
            return;
        var sprite = FlipTextures.Instance.Get(Require<TroopEntity>());
        _animator.Enabled = sprite == null;
        if (sprite != null)
            _animator.Require<SpriteRenderer>().Sprite = sprite;
    }
}
