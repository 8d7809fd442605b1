using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>The rules of a player's collection and deck, for servers and devices alike.</summary>
public sealed class CardRules(PlayerConfig config, IList<Card> collection, IList<Slot> deck)
{
    public Card? Find(string cardId) => collection.FirstOrDefault(card => card.Id == cardId);

    /// <summary>Adds copies; answers whether the card is new to the player, who then has it in the deck if there is room.</summary>
    public bool Add(string cardId, int copies)
    {
        if (Find(cardId) is { } owned)
        {
            owned.Copies += copies;
            return false;
        }
        collection.Add(new Card { Id = cardId, Copies = copies, Level = 1, IsNew = true });
        if (deck.Count < config.MaxDeckSize)
            deck.Add(new Slot { Id = deck.Select(static slot => slot.Id).DefaultIfEmpty().Max() + 1, CardId = cardId });
        return true;
    }

    /// <summary>Puts an owned card into a place of the deck, unless it is in the deck already; answers whether it did.</summary>
    public bool Place(long slotId, string cardId)
    {
        if (Find(cardId) == null || deck.Any(slot => slot.CardId == cardId) || deck.FirstOrDefault(slot => slot.Id == slotId) is not { } place)
            return false;
        place.CardId = cardId;
        return true;
    }
}
