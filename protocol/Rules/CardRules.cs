using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>The rules of a player's collection and deck, for servers and devices alike.</summary>
public sealed class CardRules(PlayerConfig config, CardCollectionConfig cards, IList<Card> collection, IList<Slot> deck)
{
    public Card? Find(string cardId) => collection.FirstOrDefault(card => card.Id == cardId);

    /// <summary>Whether the player has no use for further copies of a card.</summary>
    public bool IsComplete(string cardId) => CountUsefulCopies(cardId) == 0;

    /// <summary>
    /// Distributes copies as evenly as the player has use for them. Complete cards come last, and one that becomes complete
    /// leaves the rest to others, which may be more different cards than asked for.
    /// </summary>
    /// <param name="candidates">The cards that there are, in the order in which they are taken.</param>
    /// <param name="minDifferent">How many different cards there shall be, if there are enough.</param>
    public IReadOnlyList<OpenChestResponse.Types.Card> Distribute(IEnumerable<string> candidates, int copies, int minDifferent)
    {
        var waiting = new Queue<string>(candidates.OrderBy(IsComplete));
        var dealt = new List<OpenChestResponse.Types.Card>();
        while (copies > 0 && dealt.Count + waiting.Count > 0)
        {
            var incomplete = dealt.FindAll(card => card.Copies < CountUsefulCopies(card.Id));
            if (waiting.TryPeek(out var next) && (dealt.Count < minDifferent || (incomplete.Count == 0 && !IsComplete(next))))
            {
                dealt.Add(new OpenChestResponse.Types.Card { Id = waiting.Dequeue(), Copies = 1 });
                copies--;
                continue;
            }
            var receivers = incomplete.Count > 0 ? incomplete : dealt;
            foreach (var (i, card) in receivers.Index())
            {
                // Rounded up, so that the first ones get what is over.
                var share = (copies + receivers.Count - i - 1) / (receivers.Count - i);
                if (incomplete.Count > 0)
                    share = Math.Min(share, CountUsefulCopies(card.Id) - card.Copies);
                card.Copies += share;
                copies -= share;
            }
        }
        return dealt;
    }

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
    public bool PutInDeck(long slotId, string cardId)
    {
        if (Find(cardId) == null || deck.Any(slot => slot.CardId == cardId) || deck.FirstOrDefault(slot => slot.Id == slotId) is not { } target)
            return false;
        target.CardId = cardId;
        return true;
    }

    // The first copy of a card is always of use.
    private int CountUsefulCopies(string cardId) =>
        Find(cardId) is { } owned ? cards.CreateCard(owned).MissingCopies : Math.Max(1, cards.CreateCard(new Card { Id = cardId, Level = 1 }).MissingCopies);
}
