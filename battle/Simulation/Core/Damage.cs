using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Simulation.Core;

internal static class Damage
{
    /// <summary>Schedules the damage of an attack on a target, multiplied by the attacker's modifier for the target's class.</summary>
    public static void Deal(ITarget target, int amount, List<DamageModifier> modifiers) =>
        target.ScheduleDamage((int)MathF.Floor(modifiers.FindModifier(target.EntityClass) * amount));
}
