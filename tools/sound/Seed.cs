namespace Taloran.Sound;

/// <summary>
/// Creates random number generators that always return the same numbers for a name. A new sound therefore never changes
/// the others.
/// </summary>
internal static class Seed
{
    public static Random Of(string name) => new(name.Aggregate(17, (sum, letter) => unchecked(sum * 31 + letter) & 0xffffff));
}
