using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Cards;

/// <summary>Reveals a card that the player did not have before.</summary>
public sealed class NewCardView : PrizeView
{
    private const float PulseTime = 1;

    private static readonly Vector3 PulseScale = new(0.9f);

    [Authored]
    private Text _textCardName = null!;

    [Authored]
    private Text _textCardDescription = null!;

    [Authored]
    private Text _textCardRarity = null!;

    [Authored]
    private Image _cardRarity = null!;

    [Authored]
    private DeckCardCellView _cardView = null!;

    [Authored]
    private Rectangle _backgroundGlow = null!;

    [Authored]
    private PrizeLight _light = null!;

    protected override float MinTime => 1.5f;

    public void SetupWithData(Card card, BuildingCardData data)
    {
        (_textCardName.Content, _textCardDescription.Content, _textCardRarity.Content) =
            (data.CardName.ToUpperInvariant(), data.CardDescription, $"{data.CardRarity}");
        _cardRarity.Sprite = ClientDatasets.Instance.Rarities.Find(data.CardRarity)!.Pill;
        _cardView.SetupWithData(card, data, isLocked: false);
        _cardView.SetNewCard(true);
        _cardView.HideAmount();
        _light.Shine(data.CardRarity);
        _backgroundGlow.Object.TweenScale(PulseScale, PulseTime).RepeatForever(backAndForth: true);
    }
}
