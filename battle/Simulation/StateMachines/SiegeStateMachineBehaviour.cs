using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Makes a siege engine march until an enemy castle wall is near enough, and then attack the wall from afar.</summary>
public sealed class SiegeStateMachineBehaviour : StateMachineBehaviour<SiegeStateMachineBehaviour.States>
{
    private const int MaxNodeDistance = 3;

    // How far away a wall may be when a siege engine starts to attack it, in world units. On maps with long roads,
    // MaxNodeDistance alone would allow attacks from too far away.
    private const float MaxDistance = 16;

    // Siege engines shoot at walls from another terrain, so distance never ends the attack.
    private const float AnyDistance = 10000;

    private TroopEntity _entity = null!;
    private PathFinder _finder = null!;
    private ProjectileFactory _projectileFactory = null!;

    public enum States
    {
        Move,
        AttackCastle,
    }

    public void Bind(PathFinder finder, ProjectileFactory projectileFactory)
    {
        _finder = finder;
        _projectileFactory = projectileFactory;
    }

    protected override void OnCreated() => _entity = Require<TroopEntity>();

    protected override void OnStarted()
    {
        var move = RegisterState(States.Move, new MoveState(_entity, () => SeekCastleWall() != null));
        var attack = RegisterState(States.AttackCastle, new AttackTargetState(_entity, SeekCastleWall, _projectileFactory, AnyDistance));
        move.OnUpdate += () => _entity.UpdateMovementStatus(engaged: null);
        move.OnTargetFound += () => ChangeState(States.AttackCastle, update: false);
        attack.OnUpdate += _entity.UpdateAttackStatus;
    }

    private ITarget? SeekCastleWall()
    {
        _entity.EngagementTarget ??= FindNearWall();
        if (_entity.EngagementTarget is { } wall)
            _entity.AddToView(wall);
        return _entity.EngagementTarget;
    }

    private CastleWallEntity? FindNearWall()
    {
        CastleWallEntity? nearest = null;
        // Uses the centre of the terrain because a siege engine in a large garrison can stand far from it.
        var position = _entity.Group is TerrainEntity terrain ? terrain.Position : _entity.Position;
        var minDistance = MaxNodeDistance + 1;
        foreach (var wall in State.Get<CastleWallEntity>())
        {
            if (wall.Team != Teams.Opposite(_entity.Team) || Vector3.Distance(position, wall.Position) > MaxDistance)
                continue;
            var distance = _finder.NodeDistance(_entity.Team, position, wall.NodeId);
            if (distance < minDistance)
                (nearest, minDistance) = (wall, distance);
        }
        return nearest;
    }
}
