namespace Taloran.Shared.Game.Entities;

/// <summary>What a troop or a tower is seen to be busy with.</summary>
public enum TroopStatus
{
    Idle,
    Moving,
    Attacking,
}
