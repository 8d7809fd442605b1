namespace Taloran.Client.Metagame.Model;

/// <summary>A slot of the player's deck. Its card is the same object as in the collection.</summary>
public sealed class DeckSlot(long slotId, Card card)
{
    public long SlotId { get; } = slotId;

    public Card Card { get; set; } = card;
}
