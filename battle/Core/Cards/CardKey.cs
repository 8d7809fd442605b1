namespace Taloran.Shared.Game.Model;

/// <summary>Names a card of a collection with the level it has there; two of them are equal when they name the same card.</summary>
public readonly record struct CardKey(string Key, int Level)
{
    public bool Equals(CardKey other) => Key == other.Key;

    public override int GetHashCode() => Key?.GetHashCode() ?? 0;
}
