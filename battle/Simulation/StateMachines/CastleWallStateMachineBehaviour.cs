using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Lets a castle wall shoot at enemies that come near.</summary>
public sealed class CastleWallStateMachineBehaviour : StateMachineBehaviour<CastleWallStateMachineBehaviour.States>
{
    private CastleWallEntity _entity = null!;
    private ProjectileFactory _projectileFactory = null!;

    public enum States
    {
        Attack,
    }

    public void Bind(ProjectileFactory projectileFactory) => _projectileFactory = projectileFactory;

    protected override void OnCreated() => _entity = Require<CastleWallEntity>();

    protected override void OnStarted() =>
        RegisterState(States.Attack, new AttackTargetState(_entity, () => CombatUtils.FindTarget(_entity), _projectileFactory));
}
