using System.Globalization;
using Engine.Content;
using Engine.Interface;
using Taloran.Shared.Game.Data;

namespace Taloran.Sample.Utils;

/// <summary>Edits a deck. There is a row for the castle and one for each card.</summary>
public sealed class DeckSelector : Element
{
    private readonly List<CardSelector> _cardSelectors = [];

    [Authored]
    private Template _rowTemplate = null!;

    private CardSelector _levelSelector = null!;

    // While this is true, changes in the rows do not raise OnChanged.
    private bool _isUpdating = true;

    /// <summary>Raised with the deck after the player has changed it, or with null when it is reset.</summary>
    public event Action<Preferences.Deck?>? OnChanged;

    /// <summary>Shows the given deck. Null shows an empty one.</summary>
    public Preferences.Deck? Deck
    {
        set
        {
            _isUpdating = true;
            _levelSelector.Level = value?.Level ?? 1;
            foreach (var row in _cardSelectors)
            {
                Preferences.Card? card = value?.Cards.Cast<Preferences.Card?>().FirstOrDefault(known => known!.Value.Key == row.Card.Key);
                row.Selected = card != null;
                row.Level = card?.Level ?? 1;
                row.Amount = card?.Amount ?? 0;
            }
            _isUpdating = false;
        }
    }

    public bool EnableLevel
    {
        set
        {
            _levelSelector.EnableLevel = value;
            foreach (var row in _cardSelectors)
                row.EnableLevel = value;
        }
    }

    /// <summary>Creates the rows. Call this once.</summary>
    public void Setup(CardDataset cards)
    {
        _levelSelector = AddRow(cards.CastleCard);
        _levelSelector.Selected = true;
        foreach (var card in cards.Where(static card => card is { Selectable: true, Exclude: false }).OrderBy(static card => card.Order))
            _cardSelectors.Add(AddRow(card));
    }

    public void ResetDeck()
    {
        OnChanged?.Invoke(null);
        Deck = null;
    }

    public void SelectAll()
    {
        foreach (var row in _cardSelectors)
            row.Selected = true;
    }

    /// <summary>Sets the same level for the castle and all cards.</summary>
    public void EquateLevels(int level)
    {
        _levelSelector.Level = level;
        foreach (var row in _cardSelectors)
            row.Level = level;
    }

    public void EquateLevels(string text)
    {
        if (int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out var level))
            EquateLevels(level);
    }

    private CardSelector AddRow(CardData card)
    {
        var row = Host.Instantiate(_rowTemplate, parent: Object).Get<CardSelector>()!;
        row.Card = card;
        row.OnChange += Changed;
        return row;
    }

    private void Changed()
    {
        if (_isUpdating)
            return;
        var deck = new Preferences.Deck
        {
            Level = _levelSelector.Level,
            Cards = [.. _cardSelectors.Where(static row => row.Selected).Select(static row => row.Value)],
        };
        OnChanged?.Invoke(deck);
        Deck = deck;
    }
}
