using System.Numerics;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Simulation.Core;

namespace Taloran.Shared.Game.Simulation.StateMachines;

/// <summary>Shows what a troop is busy with: its status and where it looks.</summary>
internal static class TroopLook
{
    private const float MovingThreshold = 0.001f;

    /// <summary>Walking, ready to fight the enemy it has an eye on, or idle.</summary>
    public static void ShowMovement(this TroopEntity troop, ITarget? engaged)
    {
        if (troop.Moving(MovingThreshold))
            Show(troop, TroopStatus.Moving, troop.Velocity);
        else if (engaged != null)
            Show(troop, TroopStatus.Moving, (engaged.Position - troop.Position).Unit());
        else
            Show(troop, TroopStatus.Idle, Vector3.Zero);
    }

    public static void ShowAttack(this TroopEntity troop) => Show(
        troop,
        TroopStatus.Attacking,
        troop.AttackingTarget is { } target ? (target.Position - troop.Position).Unit() : troop.Direction);

    private static void Show(TroopEntity troop, TroopStatus status, Vector3 direction)
    {
        troop.TroopStatus = status;
        troop.Direction = direction;
    }
}
