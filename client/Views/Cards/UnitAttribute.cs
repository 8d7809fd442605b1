using Taloran.Client.App;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using static Taloran.Client.Views.Cards.AttributeIconMap;

namespace Taloran.Client.Views.Cards;

/// <summary>What players learn about one side of a unit.</summary>
/// <param name="Amount">The value where it is a number that can grow.</param>
/// <param name="Gain">How much the next level adds to it.</param>
public sealed record UnitAttribute(AttributeType Type, string Name, string Value, int Amount = 0, int Gain = 0)
{
    /// <summary>Describes what a card brings into battle.</summary>
    /// <param name="next">The same card at the level with which it is compared.</param>
    public static IEnumerable<UnitAttribute> Describe(ICard? card, ICard? next) => (card, next) switch
    {
        (BarrackCard now, BarrackCard then) => DescribeTroop(now.CardData.BarrackData, now.TroopAttributes, then.TroopAttributes),
        (TowerCard now, TowerCard then) =>
        [
            Count(AttributeType.HealthPoints, "HEALTH POINTS", now.Attributes.MaxHealth, then.Attributes.MaxHealth),
            new(AttributeType.Speed, "SPEED", GetSpeedType(0)),
            .. DescribeAttack(now.CardData.TowerData.DamageClass, now.Attributes, then.Attributes),
        ],
        _ => [],
    };

    private static IEnumerable<UnitAttribute> DescribeTroop(BarrackData barrack, TroopAttributes now, TroopAttributes then)
    {
        var troop = barrack.SpawnEntity;
        yield return Count(AttributeType.HealthPoints, "HEALTH POINTS", now.MaxHealth, then.MaxHealth);
        yield return new(AttributeType.Speed, "SPEED", GetSpeedType(now.Speed));
        if (now.ExplosionDamage > 0)
            yield return Count(AttributeType.Damage, "BLAST DAMAGE", now.ExplosionDamage, then.ExplosionDamage);
        foreach (var attribute in DescribeAttack(troop.DamageClass, now, then))
            yield return attribute;
        if (barrack.SpawnAmount > 1)
            yield return new(AttributeType.UnitsPerTent, "UNITS PER BARRACK", $"{barrack.SpawnAmount}");
        if (troop.ExclusiveTargets is [var target, ..])
            yield return new(AttributeType.Target, "TARGET", $"{target}");
        if (now.DamageModifiers.Find(static modifier => modifier.Modifier > 1) is { } bonus)
            yield return new(AttributeType.SpecialStats, "SPECIAL STATS", $"BONUS VS {bonus.Key}");
    }

    private static IEnumerable<UnitAttribute> DescribeAttack(DamageClass damageClass, AttackerAttributes now, AttackerAttributes then)
    {
        if (now.AttackingDamage > 0)
            yield return Count(AttributeType.Damage, "DAMAGE", now.AttackingDamage, then.AttackingDamage);
        if (damageClass != DamageClass.Single)
            yield return new(AttributeType.AreaDamage, "AREA DAMAGE", "YES");
        if (now.AttackingDamage <= 0)
            yield break;
        yield return new(AttributeType.AttackType, "ATTACK RANGE", GetAttackType(now.AttackingRange));
        yield return new(AttributeType.HitSpeed, "HIT SPEED", GetAttackSpeedType(now.AttackingDuration));
    }

    private static UnitAttribute Count(AttributeType type, string name, int now, int then) => new(type, name, StringUtils.GetSpacedString(now), now, then - now);
}
