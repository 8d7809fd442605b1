using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Data;

/// <summary>How troops, towers and walls fight.</summary>
public abstract record AttackerAttributes
{
    /// <summary>How far it sees.</summary>
    [Authored, AuthoredRange(0, 100)]
    public float FieldOfView { get; init; }

    [Authored, AuthoredRange(0, 100)]
    public float AttackingRange { get; init; }

    [AuthoredRange(0, int.MaxValue)]
    public int AttackingDamage { get; init; }

    /// <summary>Area damage: the radius of a spherical splash around the target.</summary>
    [AuthoredRange(0, 100)]
    public float AttackingRadius { get; init; }

    /// <summary>Area damage: the half extents of a box-shaped splash around the target.</summary>
    [AuthoredRange(0, 100)]
    public Vector3 AttackingExtents { get; init; }

    /// <summary>The attack interval in seconds.</summary>
    [Authored(FormerKey = "attackingSpeed"), AuthoredRange(0.1, 1000)]
    public float AttackingDuration { get; init; }

    /// <summary>The seconds into an attack at which it hits.</summary>
    [AuthoredRange(0, 1000)]
    public float AttackingTriggerTime { get; init; }

    /// <summary>The seconds into an attack at which it hits again; 0 when it hits once.</summary>
    [AuthoredRange(0, 1000)]
    public float SecondAttackTriggerTime { get; init; }

    /// <summary>The seconds into an attack at which something is seen to be shot; 0 when nothing is.</summary>
    [AuthoredRange(0, 1000)]
    public float ShootTriggerTime { get; init; }

    /// <summary>What it shoots, if that is a thing of its own in the battle.</summary>
    public ProjectileData? ProjectileData { get; init; }

    internal IEnumerable<(string Key, string Problem)> FindMistakes(DamageClass damageClass)
    {
        var latest = MathF.Max(AttackingTriggerTime, MathF.Max(SecondAttackTriggerTime, ShootTriggerTime));
        if (latest > AttackingDuration)
            yield return ("baseAttributes.attackingDuration", $"the attack ends before it hits or shoots at {latest}.");
        if (AttackingRange == 0 && damageClass != DamageClass.None)
            yield return ("baseAttributes.attackingRange", "must be above 0, or it reaches nobody.");
        if (AttackingRange > FieldOfView)
            yield return ("baseAttributes.attackingRange", $"{AttackingRange} is further than the {FieldOfView} that it sees.");
        if (AttackingDamage > 0 != damageClass is not (DamageClass.None or DamageClass.Suicidal))
            yield return ("baseAttributes.attackingDamage", "goes with a damage class like Single: one does nothing without the other.");
        if (damageClass == DamageClass.Ranged && ProjectileData == null)
            yield return ("baseAttributes.projectileData", "is missing, but the damage class shoots projectiles.");
        if (AttackingRadius > 0 != (damageClass == DamageClass.SplashSphere))
            yield return ("baseAttributes.attackingRadius", "goes with the damage class SplashSphere: one does nothing without the other.");
        if (AttackingExtents != Vector3.Zero != (damageClass == DamageClass.SplashBox))
            yield return ("baseAttributes.attackingExtents", "goes with the damage class SplashBox: one does nothing without the other.");
    }
}
