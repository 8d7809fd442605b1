namespace Taloran.Shared.Game.Model;

/// <summary>A trait of a troop or tower. Bots use traits to decide what to build against an enemy.</summary>
public enum Feature
{
    Swarm,
    Splash,
    Melee,
    Ranged,
    SlowAttack,
    FastAttack,
    Weak,
    Tank,
}
