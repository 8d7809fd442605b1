namespace Taloran.Shared.Game.Entities;

/// <summary>What a troop or tower appears to be doing.</summary>
public enum TroopStatus
{
    Idle,
    Moving,
    Attacking,
}
