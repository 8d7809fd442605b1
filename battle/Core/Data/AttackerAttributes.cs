using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Data;

/// <summary>The combat attributes of a troop, tower or wall.</summary>
public abstract record AttackerAttributes
{
    /// <summary>How far the unit can see, in world units.</summary>
    [Authored, AuthoredRange(0, 100)]
    public float FieldOfView { get; init; }

    [Authored, AuthoredRange(0, 100)]
    public float AttackingRange { get; init; }

    [AuthoredRange(0, int.MaxValue)]
    public int AttackingDamage { get; init; }

    /// <summary>For spherical area damage: the radius around the target.</summary>
    [AuthoredRange(0, 100)]
    public float AttackingRadius { get; init; }

    /// <summary>For box-shaped area damage: half the size of the box around the target.</summary>
    [AuthoredRange(0, 100)]
    public Vector3 AttackingExtents { get; init; }

    /// <summary>The attack interval in seconds.</summary>
    [Authored(FormerKey = "attackingSpeed"), AuthoredRange(0.1, 1000)]
    public float AttackingDuration { get; init; }

    /// <summary>When an attack hits or launches a projectile, in seconds after its start.</summary>
    [AuthoredRange(0, 1000)]
    public float AttackingTriggerTime { get; init; }

    /// <summary>When an attack hits or launches a projectile again, in seconds after its start. 0 if it does not.</summary>
    [AuthoredRange(0, 1000)]
    public float SecondAttackTriggerTime { get; init; }

    /// <summary>When an attack visibly fires a shot, in seconds after its start. 0 if it does not.</summary>
    [AuthoredRange(0, 1000)]
    public float ShootTriggerTime { get; init; }

    /// <summary>The projectile that the unit fires. Only used by the damage class <see cref="DamageClass.Ranged"/>.</summary>
    public ProjectileData? ProjectileData { get; init; }

    internal IEnumerable<(string Key, string Problem)> FindMistakes(DamageClass damageClass)
    {
        var latest = MathF.Max(AttackingTriggerTime, MathF.Max(SecondAttackTriggerTime, ShootTriggerTime));
        if (latest > AttackingDuration)
            yield return ("baseAttributes.attackingDuration", $"the attack ends before it hits or shoots at {latest} s.");
        if (AttackingRange == 0 && damageClass != DamageClass.None)
            yield return ("baseAttributes.attackingRange", "must be above 0, or no target is in range.");
        if (AttackingRange > FieldOfView)
            yield return ("baseAttributes.attackingRange", $"{AttackingRange} is more than the field of view of {FieldOfView}.");
        if (AttackingDamage > 0 != damageClass is not (DamageClass.None or DamageClass.Suicidal))
            yield return ("baseAttributes.attackingDamage", "only works with a damage class like Single, and vice versa.");
        if (damageClass == DamageClass.Ranged && ProjectileData == null)
            yield return ("baseAttributes.projectileData", "is missing, but the damage class Ranged needs a projectile.");
        if (AttackingRadius > 0 != (damageClass == DamageClass.SplashSphere))
            yield return ("baseAttributes.attackingRadius", "only works with the damage class SplashSphere, and vice versa.");
        if (AttackingExtents != Vector3.Zero != (damageClass == DamageClass.SplashBox))
            yield return ("baseAttributes.attackingExtents", "only works with the damage class SplashBox, and vice versa.");
    }
}
