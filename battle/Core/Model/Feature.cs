namespace Taloran.Shared.Game.Model;

/// <summary>A trait by which bots judge what to build against what.</summary>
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
