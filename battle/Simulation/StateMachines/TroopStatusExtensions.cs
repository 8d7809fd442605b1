using System.Numerics;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Sets a troop's status and direction, which players see.</summary>
internal static class TroopStatusExtensions
{
    private const float MovingThreshold = 0.001f;

    // The cosine of three degrees. Smaller changes of direction are ignored because players would not notice them.
    private const float SameDirection = 0.9986f;

    /// <summary>
    /// Sets the status to moving or idle. If a troop stands still but has chosen an enemy to fight, it turns towards the enemy and
    /// counts as moving.
    /// </summary>
    public static void UpdateMovementStatus(this TroopEntity troop, ITarget? engaged)
    {
        if (troop.Moving(MovingThreshold))
            SetStatus(troop, TroopStatus.Moving, troop.Velocity);
        else if (engaged != null)
            SetStatus(troop, TroopStatus.Moving, (engaged.Position - troop.Position).Unit());
        else
            SetStatus(troop, TroopStatus.Idle, Vector3.Zero);
    }

    public static void UpdateAttackStatus(this TroopEntity troop) => SetStatus(
        troop,
        TroopStatus.Attacking,
        troop.AttackingTarget is { } target ? (target.Position - troop.Position).Unit() : troop.Direction);

    private static void SetStatus(TroopEntity troop, TroopStatus status, Vector3 direction)
    {
        troop.TroopStatus = status;
        if (Vector3.Dot(direction, troop.Direction) < SameDirection)
            troop.Direction = direction;
    }
}
