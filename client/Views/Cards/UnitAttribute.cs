using Taloran.Client.App;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using static Taloran.Client.Views.Cards.AttributeIconMap;

namespace Taloran.Client.Views.Cards;

/// <summary>An attribute of a unit, as shown to players.</summary>
/// <param name="Amount">The value if it is a number that can grow, otherwise 0.</param>
/// <param name="Gain">How much higher the number is at the compared level.</param>
public sealed record UnitAttribute(AttributeType Type, string Name, string Value, int Amount = 0, int Gain = 0)
{
    /// <summary>Returns the attributes of the troop or tower that a card brings into battle.</summary>
    /// <param name="next">The same card at the level to compare it with.</param>
    public static IEnumerable<UnitAttribute> Describe(ICard? card, ICard? next) => (card, next) switch
    {
        (BarrackCard current, BarrackCard compared) => DescribeTroop(current.CardData.BarrackData, current.TroopAttributes, compared.TroopAttributes),
        (TowerCard current, TowerCard compared) =>
        [
            CreateNumber(AttributeType.HealthPoints, "HEALTH POINTS", current.Attributes.MaxHealth, compared.Attributes.MaxHealth),
            new(AttributeType.Speed, "SPEED", GetSpeedType(0)),
            .. DescribeAttack(current.CardData.TowerData.DamageClass, current.Attributes, compared.Attributes),
        ],
        _ => [],
    };

    private static IEnumerable<UnitAttribute> DescribeTroop(BarrackData barrack, TroopAttributes current, TroopAttributes compared)
    {
        var troop = barrack.SpawnEntity;
        yield return CreateNumber(AttributeType.HealthPoints, "HEALTH POINTS", current.MaxHealth, compared.MaxHealth);
        yield return new(AttributeType.Speed, "SPEED", GetSpeedType(current.Speed));
        if (current.ExplosionDamage > 0)
            yield return CreateNumber(AttributeType.Damage, "BLAST DAMAGE", current.ExplosionDamage, compared.ExplosionDamage);
        foreach (var attribute in DescribeAttack(troop.DamageClass, current, compared))
            yield return attribute;
        if (barrack.SpawnAmount > 1)
            yield return new(AttributeType.UnitsPerTent, "UNITS PER BARRACK", $"{barrack.SpawnAmount}");
        if (troop.ExclusiveTargets is [var target, ..])
            yield return new(AttributeType.Target, "TARGET", $"{target}");
        if (current.DamageModifiers.Find(static modifier => modifier.Modifier > 1) is { } bonus)
            yield return new(AttributeType.SpecialStats, "SPECIAL STATS", $"BONUS VS {bonus.Key}");
    }

    private static IEnumerable<UnitAttribute> DescribeAttack(DamageClass damageClass, AttackerAttributes current, AttackerAttributes compared)
    {
        if (current.AttackingDamage > 0)
            yield return CreateNumber(AttributeType.Damage, "DAMAGE", current.AttackingDamage, compared.AttackingDamage);
        if (damageClass != DamageClass.Single)
            yield return new(AttributeType.AreaDamage, "AREA DAMAGE", "YES");
        if (current.AttackingDamage <= 0)
            yield break;
        yield return new(AttributeType.AttackType, "ATTACK RANGE", GetAttackType(current.AttackingRange));
        yield return new(AttributeType.HitSpeed, "HIT SPEED", GetAttackSpeedType(current.AttackingDuration));
    }

    private static UnitAttribute CreateNumber(AttributeType type, string name, int current, int compared) =>
        new(type, name, StringUtils.GetSpacedString(current), current, compared - current);
}
