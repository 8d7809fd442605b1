namespace Taloran.Shared.Rules;

/// <summary>The names of the game's currencies in messages and documents.</summary>
public static class Currencies
{
    public const string Soft = "soft";
    public const string Hard = "hard";

    /// <summary>Saturating addition: the result stays at the limit instead of overflowing.</summary>
    public static int Add(int balance, int amount) => (int)Math.Clamp((long)balance + amount, int.MinValue, int.MaxValue);
}
