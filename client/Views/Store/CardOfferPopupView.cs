using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Taloran.Shared.Rules;
using Card = Taloran.Client.Metagame.Model.Card;

namespace Taloran.Client.Views.Store;

public sealed class CardOfferPopupView : AnimatedView
{
    [Authored]
    private DeckCardCellView _cardView = null!;

    [Authored]
    private Text _cardName = null!;

    [Authored]
    private Text _cardLeft = null!;

    [Authored]
    private Image _cardRibbon = null!;

    [Authored]
    private Button _buyButton = null!;

    [Authored]
    private Text _buyText = null!;

    [Authored]
    private SceneObject _costPanel = null!;

    [Authored]
    private Text _costText = null!;

    public event Action? OnCardAction;

    public event Action? OnBuyAction;

    public void SetupWithCardOffer(Offer offer, Card card, BuildingCardData data)
    {
        _cardName.Content = data.CardName.ToUpperInvariant();
        _cardRibbon.Sprite = ClientDatasets.Instance.Rarities.Find(data.CardRarity)!.Ribbon;
        _cardLeft.Content = $"{StringUtils.FormatCount(offer.Stock, "unit", "units")} left";
        _cardView.SetupWithData(card, data, isLocked: false);
        _cardView.SetNewCard(card.IsLocked);
        (_buyButton.Interactable, _costPanel.ActiveSelf) = (!offer.IsSoldOut, !offer.IsSoldOut);
        (_buyText.Content, _costText.Content) = (offer.IsSoldOut ? "Sold Out" : "BUY", StringUtils.GetSpacedString(offer.NextPrice));
    }

    public void OnCardClick() => OnCardAction?.Invoke();

    public void OnBuyClick() => OnBuyAction?.Invoke();
}
