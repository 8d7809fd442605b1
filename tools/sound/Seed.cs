namespace Taloran.Sound;

/// <summary>Deterministic chance by name: adding one sound never changes another.</summary>
internal static class Seed
{
    public static Random Of(string name) => new(name.Aggregate(17, (sum, letter) => unchecked(sum * 31 + letter) & 0xffffff));
}
