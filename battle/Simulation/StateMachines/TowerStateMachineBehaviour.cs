using System.Numerics;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Simulation.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Constructs a tower and then lets it defend its terrain.</summary>
public sealed class TowerStateMachineBehaviour : StateMachineBehaviour<TowerStateMachineBehaviour.States>
{
    private TowerEntity _entity = null!;
    private ProjectileFactory _projectileFactory = null!;

    public enum States
    {
        Construction,
        Attack,
    }

    public void Bind(ProjectileFactory projectileFactory) => _projectileFactory = projectileFactory;

    protected override void OnCreated() => _entity = Require<TowerEntity>();

    protected override void OnStarted()
    {
        var construction = RegisterState(States.Construction, new ConstructionState(_entity));
        var attack = RegisterState(States.Attack, new AttackTargetState(_entity, () => CombatUtils.FindTarget(_entity), _projectileFactory));
        construction.OnFinished += () => ChangeState(States.Attack, update: false);
        attack.OnUpdate += UpdateStatus;
    }

    private void UpdateStatus()
    {
        var target = _entity.AttackingTarget;
        _entity.TowerStatus = target == null ? TroopStatus.Idle : TroopStatus.Attacking;
        _entity.Direction = target == null ? Vector3.Zero : (target.Position - _entity.Position).Unit();
    }
}
