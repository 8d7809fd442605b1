namespace Taloran.Shared.Rules;

/// <summary>The game's own currencies by the names that messages and documents use.</summary>
public static class Currency
{
    public const string Soft = "soft";
    public const string Hard = "hard";

    /// <summary>What somebody then has; more than fits is not counted.</summary>
    public static int Add(int balance, int amount) => (int)Math.Clamp((long)balance + amount, int.MinValue, int.MaxValue);
}
