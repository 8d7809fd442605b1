using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Game.Animators;
using Taloran.Client.Game.View;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Timer = Taloran.Client.Game.View.Timer;

namespace Taloran.Client.Game.Controllers;

/// <summary>Shows a tower: first the construction site with the remaining seconds, then the finished tower.</summary>
public sealed class TowerController : EntityController<TowerEntity>
{
    [Authored] private SceneObject _site = null!;
    [Authored] private SceneObject _tower = null!;
    [Authored] private LifeBar _lifeBar = null!;
    [Authored] private Timer _timer = null!;
    [Authored] private Flag[] _flags = [];

    /// <summary>Animates the tower's weapon. Null if the tower has just one sprite per team.</summary>
    [Authored(Optional = true)] private TroopAnimator? _animator = null;

    private int _remaining;

    public event Action? OnAppear;

    public event Action? OnDestroy;

    public event Action? OnHit;

    /// <summary>Raised every second during construction.</summary>
    public event Action? OnConstruct;

    public event Action? OnFinishConstruction;

    /// <summary>Raised with the target when the tower shoots.</summary>
    public event Action<IPositionable>? OnShoot;

    protected override void OnStarted()
    {
        Object.Position = Entity.Position with { Y = 0 };
        foreach (var flag in _flags)
            flag.Team = Entity.Team;
        _tower.GetBelow<TeamSprite>(includeInactive: true)?.Show(Entity.Team);
        _animator?.Team = Entity.Team;
        _timer.SetUp(Entity.Team);
        var finished = Entity.HasFinishedConstruction();
        Show(finished);
        if (Entity.Starting)
            OnAppear?.Invoke();
        Entity.OnFinishConstruction.Action += FinishConstruction;
        Entity.OnShoot.Action += Shoot;
        Entity.OnAttack.Action += Attack;
        Entity.OnHit.Action += () => OnHit?.Invoke();
        Entity.OnWillDestroy.Action += Destroy;
    }

    protected override void OnFrame()
    {
        _lifeBar.Set(Entity.HealthRatio());
        if (_site.ActiveSelf)
        {
            var remaining = (int)MathF.Ceiling(Entity.ConstructionDuration - Entity.ConstructionElapsedTime);
            _timer.SetTime(Entity.ConstructionProgress());
            _timer.SetAmount(remaining);
            if (remaining < _remaining)
                OnConstruct?.Invoke();
            _remaining = remaining;
        }
        if (_animator == null || Entity.TowerStatus == TroopStatus.Moving)
            return;
        var attacks = Entity.TowerStatus == TroopStatus.Attacking;
        _animator.State = attacks ? AnimatorState.Attack : AnimatorState.Idle;
        _animator.Speed = Entity.Timeline.TimeScale;
        _animator.Direction = attacks ? Entity.Direction : Entity.Team.Orientation();
    }

    private void Show(bool finished)
    {
        _site.ActiveSelf = !finished;
        _tower.ActiveSelf = finished;
        _timer.Object.ActiveSelf = !finished;
        // The length of the bar depends on the maximum health, which grows during construction.
        _lifeBar.SetUp(Entity, Entity.Team, Entity.Card.Level);
    }

    private void FinishConstruction()
    {
        Show(finished: true);
        OnFinishConstruction?.Invoke();
    }

    private void Shoot(uint target)
    {
        if (Entity.State.Get<IPositionable>(target) is { } attacked)
            OnShoot?.Invoke(attacked);
    }

    private void Attack(uint target) => _animator?.Seek(Entity.AttackingTriggerTime);

    private void Destroy()
    {
        _lifeBar.Hide();
        _timer.Object.ActiveSelf = false;
        OnDestroy?.Invoke();
        Enabled = false;
    }
}
