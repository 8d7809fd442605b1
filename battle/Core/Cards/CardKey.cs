namespace Taloran.Shared.Game.Model;

/// <summary>A card in a player's collection, with its level there. Two keys are equal if the cards are, whatever their levels.</summary>
public readonly record struct CardKey(string Key, int Level)
{
    public bool Equals(CardKey other) => Key == other.Key;

    public override int GetHashCode() => Key?.GetHashCode() ?? 0;
}
