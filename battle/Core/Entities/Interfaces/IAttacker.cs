using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>How an attack deals its damage.</summary>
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
    /// <summary>How it fights, at the level of its side's card.</summary>
    AttackerAttributes Attributes { get; }

    List<DamageModifier> DamageModifiers { get; }

    /// <summary>Fires on each hit with the target's id.</summary>
    ITrigger<uint> OnAttack { get; }

    /// <summary>Fires on each shot with the target's id.</summary>
    ITrigger<uint> OnShoot { get; }

    DamageClass DamageClass { get; }

    /// <summary>Whom it wants to fight.</summary>
    ITarget? EngagementTarget { get; set; }

    /// <summary>Whom it is fighting.</summary>
    ITarget? AttackingTarget { get; set; }

    /// <summary>Whether its way leads to where a target stands.</summary>
    bool Invading(ITarget target);

    /// <summary>Whether it fights targets of this kind at all.</summary>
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

/// <summary>How much more or less damage is dealt to targets of one class.</summary>
public sealed record DamageModifier
{
    public required EntityClass Key { get; init; }

    [AuthoredRange(0, 1000)]
    public required float Modifier { get; init; }
}

public static class DamageModifierExtensions
{
    /// <summary>The factor for a class of targets: the first that is given for it, or 1.</summary>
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
