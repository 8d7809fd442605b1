using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Cards;

/// <summary>Shows a card with its level, its cost and the number of copies.</summary>
public sealed class DeckCardCellView : CellView
{
    private const string Teaser = "unknown";
    private const float PulseTime = 0.3f;

    private static readonly Vector3 PulseScale = new(0.9f);

    [Authored]
    private Image _cardFrame = null!;

    [Authored]
    private Image _cardImage = null!;

    [Authored]
    private Image _cardTextFrame = null!;

    [Authored]
    private Text _cardNameText = null!;

    [Authored]
    private Text _cardCostText = null!;

    [Authored]
    private Image _cardTierImage = null!;

    [Authored]
    private Sprite[] _tierImages = [];

    [Authored]
    private SceneObject _cardLocked = null!;

    [Authored]
    private Text _cardArenaText = null!;

    [Authored]
    private CardAmountPanel _cardAmountPanel = null!;

    [Authored]
    private SceneObject _newCard = null!;

    private RarityLook _look = null!;

    public Card Card { get; private set; } = null!;

    public BuildingCardData Building { get; private set; } = null!;

    /// <summary>Whether this only announces a future card, which has no details yet.</summary>
    public bool IsTeaser => Building.Key.StartsWith(Teaser, StringComparison.Ordinal);

    public void SetupWithData(Card card, BuildingCardData data, bool isLocked)
    {
        (Card, Building) = (card, data);
        _look = ClientDatasets.Instance.Rarities.Find(data.CardRarity)!;
        _cardFrame.Sprite = isLocked ? _look.LockedFrame : _look.Frame;
        _cardImage.Sprite = isLocked ? data.InactiveFrame : data.Frame;
        _cardTextFrame.Sprite = _look.Plate;
        _cardTextFrame.Object.ActiveSelf = !isLocked;
        _cardNameText.Content = $"Lvl {card.DisplayableLevel}";
        _cardCostText.Content = $"{data.Data.Cost.Amount}";
        _cardTierImage.Sprite = _tierImages[data.Data.RequiredTier - Tier.Tier1];
        _cardTierImage.UseNativeSize();
        _cardTierImage.Object.ActiveSelf = !isLocked;
        _cardLocked.ActiveSelf = isLocked;
        _cardAmountPanel.Object.ActiveSelf = !isLocked;
        _cardAmountPanel.SetupWithCard(card);
        SetNewCard(!isLocked && card.NewCard);
    }

    /// <summary>Shows in which arena a locked card can be won.</summary>
    public void SetupArena(int arena) => _cardArenaText.Content = $"Arena {arena}";

    public void SetNewCard(bool active) => _newCard.ActiveSelf = active;

    /// <summary>Hides the number of copies and optionally the level. This makes the card shorter.</summary>
    public void HideAmount(bool withLevel = false)
    {
        _cardAmountPanel.Object.ActiveSelf = false;
        if (withLevel)
            _cardTextFrame.Object.ActiveSelf = false;
        _cardFrame.Sprite = _look.ShortFrame;
        Rectangle.Size = _look.ShortFrame.Size;
    }

    protected override void OnCreated() => _newCard.TweenScale(PulseScale, PulseTime).RepeatForever(backAndForth: true);
}
