namespace Taloran.Shared.Game.Data;

/// <summary>
/// Level scaling: by default, each level makes a card 10% stronger than the previous level. A troop with 10 damage in its data deals 14 at
/// level 5: 10 × 1.1⁴, rounded down.
/// </summary>
public static class AttributeScaling
{
    /// <summary>The default factor by which health and damage grow with each level.</summary>
    public const float UpgradeFactor = 1.1f;

    /// <summary>Returns the factor by which a card's level multiplies the values in its data.</summary>
    /// <param name="level">The level that players see. Rare cards start at a higher level than common ones.</param>
    public static float GetMultiplier(int level, float upgradeFactor = UpgradeFactor) => (float)Math.Pow(upgradeFactor, level - 1);

    /// <summary>Multiplies an integer in single precision and rounds down.</summary>
    internal static int Scale(this int value, float factor) => (int)MathF.Floor(value * factor);
}
