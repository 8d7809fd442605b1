using Taloran.Client.Metagame.Config;
using Taloran.Shared.Protos;

namespace Taloran.Shared.Rules;

/// <summary>The rules for a player's collection and deck, on servers and clients alike.</summary>
public sealed class CardRules(PlayerConfig config, CardCollectionConfig cards, IList<Card> collection, IList<Slot> deck)
{
    public Card? Find(string cardId) => collection.FirstOrDefault(card => card.Id == cardId);

    /// <summary>Whether the player has no use for more copies of a card.</summary>
    public bool IsComplete(string cardId) => CountUsefulCopies(cardId) == 0;

    /// <summary>
    /// Distributes copies evenly among the requested number of different cards. If the player has no use for some of the copies,
    /// other cards get them if possible. This can lead to more different cards than requested.
    /// </summary>
    /// <param name="candidates">The available cards, in order of preference.</param>
    /// <param name="minDifferent">The requested number of different cards. There are fewer if there are not enough candidates or copies.</param>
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
                // Rounds up so that the first cards get the remainder.
                var share = (copies + receivers.Count - i - 1) / (receivers.Count - i);
                if (incomplete.Count > 0)
                    share = Math.Min(share, CountUsefulCopies(card.Id) - card.Copies);
                card.Copies += share;
                copies -= share;
            }
        }
        return dealt;
    }

    /// <summary>Adds copies of a card and returns whether it is new to the player. A new card joins the deck if there is room.</summary>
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

    /// <summary>
    /// Puts a card into a slot of the deck. Returns false if the player does not have the card, if it is already in the deck, or if
    /// the slot does not exist.
    /// </summary>
    public bool PutInDeck(long slotId, string cardId)
    {
        if (Find(cardId) == null || deck.Any(slot => slot.CardId == cardId) || deck.FirstOrDefault(slot => slot.Id == slotId) is not { } target)
            return false;
        target.CardId = cardId;
        return true;
    }

    // A player can always use the first copy of a card.
    private int CountUsefulCopies(string cardId) =>
        Find(cardId) is { } owned ? cards.CreateCard(owned).MissingCopies : Math.Max(1, cards.CreateCard(new Card { Id = cardId, Level = 1 }).MissingCopies);
}
