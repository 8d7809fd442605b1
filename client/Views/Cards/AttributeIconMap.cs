using Engine.Content;
using Engine.Graphics;

namespace Taloran.Client.Views.Cards;

/// <summary>Provides icons and descriptions for the attributes of units.</summary>
public sealed class AttributeIconMap : DataAsset
{
    public enum AttributeType
    {
        HealthPoints = 0,
        HitSpeed = 1,
        UnitsPerTent = 2,
        Damage = 3,
        Speed = 4,
        SpecialStats = 5,
        AttackType = 6,
        AreaDamage = 7,
        Target = 8,
    }

    /// <summary>The icons for each <see cref="AttributeType"/>, in the same order.</summary>
    [AuthoredCount(9, 9)]
    public required Sprite[] Sprites { get; init; }

    public Sprite GetSpriteByType(AttributeType type) => Sprites[(int)type];

    public static string GetSpeedType(float speed) => speed switch
    {
        < 0.001f => "Static",
        < 0.9f => "Slow",
        > 2 => "Fast",
        _ => "Medium",
    };

    public static string GetAttackType(float range) => range switch
    {
        >= 3.2f => "Long Ranged",
        >= 1.2f => "Ranged",
        _ => "Melee",
    };

    public static string GetAttackSpeedType(float duration) => duration switch
    {
        <= 0.5f => "Fast",
        <= 2.2f => "Medium",
        _ => "Slow",
    };
}
