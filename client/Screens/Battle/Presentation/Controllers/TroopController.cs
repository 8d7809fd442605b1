using System.Numerics;
using Engine;
using Engine.Content;
using Taloran.Client.Game.Animators;
using Taloran.Client.Game.View;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a troop: it walks as fast as it moves, strikes when it does damage, and falls when it dies.</summary>
public sealed class TroopController : EntityController<TroopEntity>
{
    // Below this share of its speed a troop stands rather than walks.
    private const float SlowestWalk = 0.2f;

    // How quickly steps follow a change of speed, per second.
    private const float PaceResponse = 15;

    [Authored] private TroopAnimator _animator = null!;
    [Authored] private Flash _flash = null!;
    [Authored] private LifeBar _lifeBar = null!;
    [Authored] private Color _highlightedColor;

    /// <summary>How far the troop walks from one cloud of dust to the next; 0 when it raises none.</summary>
    [Authored(Optional = true)] private float _dustGap;

    private float _pace;
    private float _walked;
    private bool _ended;

    public event Action? OnAppear;

    public event Action? OnDeath;

    public event Action? OnHit;

    /// <summary>Raised when the troop's side has won.</summary>
    public event Action? OnVictory;

    /// <summary>Raised when steps or wheels stir up dust.</summary>
    public event Action? OnDust;

    /// <summary>Raised with the target when a shot leaves.</summary>
    public event Action<IPositionable>? OnShoot;

    public void Highlight() => _flash.Rest = _highlightedColor;

    public void RemoveHighlight() => _flash.Rest = Color.Clear;

    /// <summary>Lets the troop rest because the battle is over, or jump for joy.</summary>
    public void EndFight(bool won)
    {
        _ended = true;
        if (won)
            OnVictory?.Invoke();
    }

    protected override void OnStarted()
    {
        _animator.Team = Entity.Team;
        // Steps of the golden section never settle into a pattern.
        _animator.Offset = Entity.Id * 0.618034f % 1;
        _lifeBar.SetUp(Entity, Entity.Team, Entity.Card.Level);
        Place();
        Show();
        if (Entity.Starting)
            OnAppear?.Invoke();
        Entity.OnWillDestroy.Action += Die;
        Entity.OnHit.Action += () => OnHit?.Invoke();
        Entity.OnAttack.Action += Attack;
        Entity.OnShoot.Action += Shoot;
    }

    protected override void OnFrame()
    {
        if (Entity.Starting || Entity.Dead())
            return;
        var former = Object.Position;
        Place();
        if (Host.FrameTime > 0)
        {
            var way = Vector3.Distance(former, Object.Position);
            _pace = float.Lerp(_pace, way / (Host.FrameTime * Entity.OriginalSpeed), Math.Min(PaceResponse * Host.FrameTime, 1));
            StirDust(way);
        }
        Show();
    }

    private void Place() => Object.Position = Entity.Position with { Y = 0 };

    private void Show()
    {
        if (_ended)
        {
            // Everyone turns to the player.
            _animator.Direction = -Vector3.UnitZ;
            (_animator.State, _animator.Speed) = (AnimatorState.Idle, 1);
            return;
        }
        var status = Entity.TroopStatus;
        // Who waits for an enemy to come counts as moving, but stands.
        var walks = status == TroopStatus.Moving && _pace > SlowestWalk;
        _animator.Direction = status == TroopStatus.Idle ? Entity.Team.Orientation() : Entity.Direction;
        _animator.State = status == TroopStatus.Attacking ? AnimatorState.Attack : walks ? AnimatorState.Walk : AnimatorState.Idle;
        // Feet stay where they are put down only if steps are as quick as the ground passes.
        _animator.Speed = walks ? _pace : Entity.Timeline.TimeScale;
        _lifeBar.Set(Entity.HealthRatio());
    }

    private void StirDust(float way)
    {
        _walked += way;
        if (_dustGap <= 0 || _walked < _dustGap)
            return;
        _walked = 0;
        OnDust?.Invoke();
    }

    private void Die()
    {
        SceneAudio.Instance.PlayDeathSound();
        _lifeBar.Hide();
        OnDeath?.Invoke();
        Enabled = false;
    }

    private void Attack(uint target)
    {
        if (Entity.State.Get(target) == null)
            return;
        _animator.Seek(Entity.AttackingTriggerTime);
        SceneAudio.Instance.PlayAttackSound();
    }

    private void Shoot(uint target)
    {
        if (Entity.State.Get<IPositionable>(target) is not { } attacked)
            return;
        _animator.Seek(Entity.ShootTriggerTime);
        SceneAudio.Instance.PlayAttackSound();
        OnShoot?.Invoke(attacked);
    }
}
