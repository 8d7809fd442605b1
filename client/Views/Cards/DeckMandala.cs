using Engine.Content;
using Engine.Scenes;
using Taloran.Client.Metagame.Model;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Cards;

/// <summary>Shows a deck: its cards in the order of the build menu, followed by the free slots.</summary>
public sealed class DeckMandala : Component
{
    [Authored]
    private Template _cardTemplate = null!;

    private readonly List<DeckMandalaCard> _cards = [];

    /// <summary>The slots that contain a card.</summary>
    public IReadOnlyList<DeckMandalaCard> Cards => _cards;

    /// <param name="maxSlots">The number of slots, including free ones.</param>
    public void Setup(IEnumerable<Card> cards, CardDataset dataset, int maxSlots, Action<DeckMandalaCard>? clickAction = null)
    {
        foreach (var slot in Object.Children)
        {
            // Hides the old slot immediately. It is only destroyed at the end of the frame and would take up space in the layout until then.
            slot.ActiveSelf = false;
            slot.Destroy();
        }
        _cards.Clear();
        var deck = from data in dataset.OfType<BuildingCardData>() join card in cards on data.Key equals card.CardId orderby data.Order select (card, data);
        foreach (var (card, data) in deck)
        {
            var slot = CreateSlot(clickAction);
            slot.SetupWithData(card, data);
            _cards.Add(slot);
        }
        for (var free = _cards.Count; free < maxSlots; free++)
            CreateSlot(clickAction);
    }

    public void SetShaking(bool shaking)
    {
        foreach (var card in _cards)
            card.SetShaking(shaking);
    }

    private DeckMandalaCard CreateSlot(Action<DeckMandalaCard>? clickAction)
    {
        var slot = Host.Instantiate(_cardTemplate, parent: Object).Get<DeckMandalaCard>()!;
        slot.OnClick += clickAction;
        return slot;
    }
}
