using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IDamageable : IEntity
{
    int Health { get; set; }

    int MaxHealth { get; }

    /// <summary>Fires when damage is dealt, before it is applied.</summary>
    ITrigger OnHit { get; }

    /// <summary>The amounts that were dealt and wait to be applied; negative ones heal.</summary>
    List<int> ScheduledDamage { get; }
}

public static class DamageableExtensions
{
    public static int TotalScheduledDamage(this IDamageable target)
    {
        var total = 0;
        foreach (var amount in target.ScheduledDamage)
            total += amount;
        return total;
    }

    /// <summary>Deals damage that the target applies in its own turn.</summary>
    public static void ScheduleDamage(this IDamageable target, int damage)
    {
        target.ScheduledDamage.Add(damage);
        if (damage > 0)
            target.OnHit.Trigger();
    }

    public static bool Alive(this IDamageable target) => target.Health > 0;

    public static bool Dead(this IDamageable target) => !target.Alive();

    /// <summary>Whether the target survives the damage that it has yet to apply.</summary>
    public static bool WillLive(this IDamageable target) => target.Health - target.TotalScheduledDamage() > 0;

    public static bool WillDie(this IDamageable target) => !target.WillLive();

    /// <summary>Deals as much damage as the target can have health.</summary>
    public static void Die(this IDamageable target) => target.ScheduleDamage(target.MaxHealth);

    public static void InflictDamage(this IDamageable target, int amount) => target.Health = target.CalculateHealth(-amount);

    public static void RecoverDamage(this IDamageable target, int amount) => target.Health = target.CalculateHealth(amount);

    /// <summary>What the health would be after a change, which never leads below 0 or above the maximum.</summary>
    public static int CalculateHealth(this IDamageable target, int change) => Math.Clamp(target.Health + change, 0, Math.Max(0, target.MaxHealth));

    /// <summary>The health as a share of its maximum.</summary>
    public static float HealthRatio(this IDamageable target) => (float)target.Health / target.MaxHealth;
}
