using Taloran.Shared.Game.Core;

namespace Taloran.Shared.Game.Entities.Interfaces;

public interface IDamageable : IEntity
{
    int Health { get; set; }

    int MaxHealth { get; }

    /// <summary>Fires when damage is dealt, before it is applied.</summary>
    ITrigger OnHit { get; }

    /// <summary>Damage that has been dealt but not applied yet. Negative amounts heal.</summary>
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

    /// <summary>Deals damage, which is applied in this tick or the next one.</summary>
    public static void ScheduleDamage(this IDamageable target, int damage)
    {
        target.ScheduledDamage.Add(damage);
        if (damage > 0)
            target.OnHit.Trigger();
    }

    public static bool Alive(this IDamageable target) => target.Health > 0;

    public static bool Dead(this IDamageable target) => !target.Alive();

    /// <summary>Returns whether the target survives the damage that has not been applied yet.</summary>
    public static bool WillLive(this IDamageable target) => target.Health - target.TotalScheduledDamage() > 0;

    public static bool WillDie(this IDamageable target) => !target.WillLive();

    /// <summary>Deals as much damage as the target's maximum health.</summary>
    public static void Die(this IDamageable target) => target.ScheduleDamage(target.MaxHealth);

    public static void InflictDamage(this IDamageable target, int amount) => target.Health = target.CalculateHealth(-amount);

    public static void RecoverDamage(this IDamageable target, int amount) => target.Health = target.CalculateHealth(amount);

    /// <summary>Returns the health after a change, limited to the range from 0 to the maximum.</summary>
    public static int CalculateHealth(this IDamageable target, int change) => Math.Clamp(target.Health + change, 0, Math.Max(0, target.MaxHealth));

    /// <summary>Returns the health as a fraction of its maximum.</summary>
    public static float HealthRatio(this IDamageable target) => (float)target.Health / target.MaxHealth;
}
