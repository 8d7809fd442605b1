namespace Taloran.Shared.Game.Model;

/// <summary>A card in a player's collection, with its level there. Two keys for the same card are equal, whatever their levels.</summary>
public readonly record struct CardKey(string Key, int Level)
{
    public bool Equals(CardKey other) => Key == other.Key;

    public override int GetHashCode() => Key?.GetHashCode() ?? 0;
}
