using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Lets a troop march with its group, approach enemies and fight them.</summary>
public sealed class TroopStateMachineBehaviour : StateMachineBehaviour<TroopStateMachineBehaviour.States>
{
    private TroopEntity _entity = null!;
    private ProjectileFactory _projectileFactory = null!;

    public enum States
    {
        Move,
        FollowTarget,
        Attack,
    }

    public void Bind(ProjectileFactory projectileFactory) => _projectileFactory = projectileFactory;

    protected override void OnCreated() => _entity = Require<TroopEntity>();

    protected override void OnStarted()
    {
        var move = RegisterState(States.Move, new MoveState(_entity, () => FindTarget() != null));
        var follow = RegisterState(States.FollowTarget, new FollowTargetState(_entity, _entity, FindTargetToFollow, float.MaxValue));
        var attack = RegisterState(States.Attack, new AttackTargetState(_entity, FindTarget, _projectileFactory));
        RegisterDefaultState(States.FollowTarget);

        move.OnUpdate += UpdateMovementStatus;
        move.OnTargetFound += () =>
        {
            attack.Reset();
            ChangeState(States.FollowTarget, update: false);
        };
        follow.OnUpdate += UpdateMovementStatus;
        follow.OnMaxRange += () => ChangeState(States.Move, update: true);
        follow.OnTargetLost += () => ChangeState(States.Move, update: true);
        follow.OnTargetReached += () => ChangeState(States.Attack, update: true);
        attack.OnUpdate += _entity.UpdateAttackStatus;
        attack.OnTargetUnreachable += () => ChangeState(States.FollowTarget, update: false);
    }

    private ITarget? FindTarget() => CombatUtils.FindTarget(_entity);

    private FollowTargetState.Target? FindTargetToFollow() =>
        FindTarget() is { } target ? new FollowTargetState.Target(target, _entity.AttackingRange) : null;

    private void UpdateMovementStatus() => _entity.UpdateMovementStatus(_entity.EngagementTarget);
}
