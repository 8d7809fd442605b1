namespace Taloran.Shared.Rules;

/// <summary>The game's own currencies by the names that messages and documents use.</summary>
public static class Currencies
{
    public const string Soft = "soft";
    public const string Hard = "hard";

    /// <summary>Saturating addition: what does not fit is not counted.</summary>
    public static int Add(int balance, int amount) => (int)Math.Clamp((long)balance + amount, int.MinValue, int.MaxValue);
}
