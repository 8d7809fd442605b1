using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Animators;

/// <summary>Short animations that templates play on their object, for example when it is hit.</summary>
public sealed class AnimationHelper : Component
{
    /// <summary>
    /// The projectile that flies to the target. Null if the object does not shoot, or if its projectiles are entities of the battle.
    /// </summary>
    [Authored(Optional = true)] private Template? _projectile = null;

    /// <summary>Where shots start, relative to the object.</summary>
    [Authored(Optional = true)] private Vector3 _projectileOffset;

    private Vector3? _scale;
    private Color? _textColor;

    /// <summary>Raised when the object lands after <see cref="RunAppearAnimation"/> has dropped it.</summary>
    public event Action? OnLand;

    /// <summary>
    /// The object's normal scale. Not stored in <see cref="OnCreated"/>, because an animation can start earlier, while the object is
    /// still inactive.
    /// </summary>
    private Vector3 OriginalScale => _scale ??= Object.LocalScale;

    /// <summary>Drops the object to its position, where it is flattened and springs back.</summary>
    public void RunAppearAnimation()
    {
        Host.Tweens.Stop(Object);
        var position = Object.LocalPosition;
        Object.LocalPosition += new Vector3(0, 0.5f, 0);
        Object.LocalScale = OriginalScale;
        Host.Tweens.Sequence()
            .Append(Object.TweenLocalPosition(position, 0.18f).With(Ease.QuadIn))
            .Call(() => OnLand?.Invoke())
            .Append(Scale(1.14f, 0.78f, 0.08f).With(Ease.QuadOut))
            .Append(Scale(1, 1, 0.4f).With(Ease.BackOut));
    }

    /// <summary>Makes the object swell briefly.</summary>
    public void RunSpawnAnimation() => Pulse(1.15f, 0.2f, 0.3f);

    public void RunHitScaleAnimation() => Pulse(1.06f, 0.08f, 0.15f);

    public void RunUpgradeScaleAnimation() => Pulse(1.15f, 0.15f, 0.3f);

    public void RunDowngradeScaleAnimation() => Pulse(0.85f, 0.15f, 0.3f);

    public void RunFinishTowerConstructionAnimation() => Object.Jump(Object.LocalPosition, 1, 0.3f);

    /// <summary>Makes the sprite light up briefly in the given colour.</summary>
    public void RunHitFlashColorSpriteAnimation(Color color)
    {
        var sprite = Require<SpriteRenderer>();
        Host.Tweens.Stop(sprite);
        sprite.Glow = color;
        Host.Tweens.Change(sprite, static s => s.Glow, static (s, glow) => s.Glow = glow, (from, progress) => Color.Lerp(from, Color.Clear, progress), 0.3f);
    }

    public void RunHitFlashAnimation() => RunHitFlashColorSpriteAnimation(Color.White);

    public void RunHitSpriteAnimation() => RunHitFlashColorSpriteAnimation(new Color(1, 0, 0));

    /// <summary>Shows the text in the given colour, which then fades back to the original one.</summary>
    public void RunHitFlashColorTextAnimation(Color color)
    {
        var text = Object.GetBelow<Text>(includeInactive: true)!;
        var original = _textColor ??= text.Color;
        Host.Tweens.Stop(text);
        Host.Tweens.Change(text, static t => t.Color, static (t, now) => t.Color = now, (_, progress) => Color.Lerp(color, original, progress), 0.3f);
    }

    public void RunHitTextAnimation() => RunHitFlashColorTextAnimation(new Color(1, 0, 0));

    /// <summary>Turns the object towards a target. The object's sprite must point up.</summary>
    public void UpdateRotationForTarget(IPositionable target) =>
        Object.LocalRotation = FieldProjection.CreateRotation(FieldProjection.GetAngle(target.Position - Object.Position));

    /// <summary>Makes the object swell and then shrink away.</summary>
    public void RunDismissAnimation()
    {
        Host.Tweens.Stop(Object);
        Host.Tweens.Sequence()
            .Append(Scale(1.15f, 1.15f, 0.12f))
            .Append(Scale(0, 0, 0.25f).With(Ease.BackIn))
            .Call(() => Object.ActiveSelf = false);
    }

    /// <summary>Flattens the object and then makes it shrink away, for example when a troop dies.</summary>
    public void RunFallAnimation()
    {
        Host.Tweens.Stop(Object);
        Host.Tweens.Sequence()
            .Append(Scale(1.28f, 0.62f, 0.1f))
            .Append(Scale(0, 0, 0.12f).With(Ease.QuadIn))
            .Call(() => Object.ActiveSelf = false);
    }

    /// <summary>Shakes and flattens the object, for example when a castle falls. The ruins stay visible.</summary>
    public void RunCollapseAnimation()
    {
        Host.Tweens.Stop(Object);
        Object.ShakePosition(new Vector3(0.08f, 0.03f, 0), 0.9f, 30);
        Scale(1.06f, 0.6f, 0.5f).After(0.25f).With(Ease.BounceOut);
    }

    /// <summary>Makes the object jump for joy forever.</summary>
    public void RunCheerAnimation() =>
        Object.Jump(Object.LocalPosition, 0.3f, 0.4f).With(Ease.Linear).After(Object.Position.X * 0.37f % 0.3f + 0.3f).RepeatForever();

    /// <summary>
    /// Shows a projectile that flies to a target. It arrives when the damage is dealt, unless its template sets a speed or makes it
    /// instant.
    /// </summary>
    public void RunRangedAttackAnimation(IPositionable target)
    {
        // Without a template, the projectile is an entity of the battle and has its own presentation.
        if (_projectile == null)
            return;
        var attacker = Object.GetAbove<IAttacker>()!;
        var shot = Host.Instantiate(_projectile, Scene);
        shot.Position = Object.ToWorld(_projectileOffset);
        var flight = shot.Get<FakeProjectileController>()!;
        (flight.Target, flight.Time) = (target, attacker.AttackingTriggerTime - attacker.ShootTriggerTime);
    }

    protected override void OnCreated() => _scale ??= Object.LocalScale;

    private void Pulse(float factor, float rise, float fall) => Host.Tweens.Sequence()
        .Append(Scale(factor, factor, rise))
        .Append(Scale(1, 1, fall).With(Ease.BackOut));

    private Tween Scale(float x, float y, float seconds) => Object.TweenScale(OriginalScale * new Vector3(x, y, 1), seconds);
}
