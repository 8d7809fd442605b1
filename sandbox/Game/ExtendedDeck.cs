using Taloran.Sample.Utils;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample.Game;

/// <summary>A deck that also puts troops on the field at the start.</summary>
public sealed class ExtendedDeck(Deck deck, Preferences.Deck source) : Deck([.. deck.Cards], deck.CastleCard)
{
    private readonly Dictionary<string, int> _amounts = source.Cards.ToDictionary(static card => card.Key, static card => card.Amount);

    /// <summary>Returns how many troops of a card are on the field at the start.</summary>
    public int GetAmount(ICard card) => _amounts.GetValueOrDefault(card.Key);
}
