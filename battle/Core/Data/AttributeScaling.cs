namespace Taloran.Shared.Game.Data;

/// <summary>
/// Level scaling: each card level makes a card a tenth stronger than the one before. A troop that deals 10 damage by its data
/// deals 14 at level 5: 10 × 1.1⁴, rounded down.
/// </summary>
public static class AttributeScaling
{
    /// <summary>What each further level multiplies health and damage by.</summary>
    public const float UpgradeFactor = 1.1f;

    /// <summary>What a card of a level multiplies the values in its data by.</summary>
    /// <param name="level">The level that players see, in which rare cards begin higher than common ones.</param>
    public static float GetMultiplier(int level, float upgradeFactor = UpgradeFactor) => (float)Math.Pow(upgradeFactor, level - 1);

    /// <summary>Multiplies a whole number in single precision and rounds down.</summary>
    internal static int Scale(this int value, float factor) => (int)MathF.Floor(value * factor);
}
