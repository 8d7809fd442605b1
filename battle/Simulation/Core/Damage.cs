using Taloran.Shared.Game.Entities.Interfaces;

namespace Taloran.Shared.Game.Simulation.Core;

internal static class Damage
{
    /// <summary>Schedules an attack's damage on a target, changed by what the attacker is good or bad against.</summary>
    public static void Deal(ITarget target, int amount, List<DamageModifier> modifiers) =>
        target.ScheduleDamage((int)MathF.Floor(modifiers.FindModifier(target.EntityClass) * amount));
}
