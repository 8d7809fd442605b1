using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>How an attack deals damage.</summary>
public enum DamageClass
{
    None = -1,
    Single,
    SplashSphere,
    SplashBox,
    Ranged,
    Suicidal,
}

public interface IAttacker : IHasFieldOfView, ITarget
{
    /// <summary>The combat attributes, scaled to the level of the team's card.</summary>
    AttackerAttributes Attributes { get; }

    List<DamageModifier> DamageModifiers { get; }

    /// <summary>Fires when an attack hits or launches a projectile, with the target's id.</summary>
    ITrigger<uint> OnAttack { get; }

    /// <summary>Fires when the attacker visibly shoots, with the target's id.</summary>
    ITrigger<uint> OnShoot { get; }

    DamageClass DamageClass { get; }

    /// <summary>The target that the attacker has chosen to fight.</summary>
    ITarget? EngagementTarget { get; set; }

    /// <summary>The target that the attacker is fighting.</summary>
    ITarget? AttackingTarget { get; set; }

    /// <summary>Returns whether the attacker's path leads to a target or crosses the target's path. Always false for buildings.</summary>
    bool Invading(ITarget target);

    /// <summary>Returns whether the attacker can fight this type of target.</summary>
    bool CanEngage(ITarget target);
}

public static class AttackerExtensions
{
    extension(IAttacker attacker)
    {
        public float AttackingRange => attacker.Attributes.AttackingRange;

        public int AttackingDamage => attacker.Attributes.AttackingDamage;

        public float AttackingRadius => attacker.Attributes.AttackingRadius;

        public Vector3 AttackingExtents => attacker.Attributes.AttackingExtents;

        public float AttackingDuration => attacker.Attributes.AttackingDuration;

        public float AttackingTriggerTime => attacker.Attributes.AttackingTriggerTime;

        public float SecondAttackTriggerTime => attacker.Attributes.SecondAttackTriggerTime;

        public float ShootTriggerTime => attacker.Attributes.ShootTriggerTime;

        public ProjectileData? ProjectileData => attacker.Attributes.ProjectileData;
    }

    public static bool HasEngagementTarget(this IAttacker attacker) => attacker.EngagementTarget != null;

    public static bool HasAttackTarget(this IAttacker attacker) => attacker.AttackingTarget != null;

    public static bool HasSecondAttack(this IAttacker attacker) => attacker.SecondAttackTriggerTime > 0;

    public static bool Shoots(this IAttacker attacker) => attacker.ShootTriggerTime > 0;
}

/// <summary>A damage multiplier for one class of targets.</summary>
public sealed record DamageModifier
{
    public required EntityClass Key { get; init; }

    [AuthoredRange(0, 1000)]
    public required float Modifier { get; init; }
}

public static class DamageModifierExtensions
{
    /// <summary>Returns the first multiplier for a class of targets, or 1 if there is none.</summary>
    public static float FindModifier(this List<DamageModifier> modifiers, EntityClass entityClass)
    {
        foreach (var modifier in modifiers)
        {
            if (modifier.Key == entityClass)
                return modifier.Modifier;
        }
        return 1;
    }
}
