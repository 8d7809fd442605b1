using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Tweens;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Chests;

/// <summary>A card from a chest. It lies face down until it is turned over.</summary>
public sealed class ChestCardCellView : CellView
{
    private const float HalfTurnTime = 0.2f;

    [Authored]
    private DeckCardCellView _cardView = null!;

    [Authored]
    private Image _cardBackImage = null!;

    [Authored]
    private Rectangle _cardThumbnail = null!;

    [Authored]
    private Text _chestCardAmount = null!;

    public enum FlipState
    {
        NotFlipped = 0,
        Flipping = 1,
        Flipped = 2,
    }

    public FlipState CurrentFlipState { get; private set; }

    /// <summary>Whether the player did not have the card before.</summary>
    public bool IsNew { get; private set; }

    public BuildingCardData Building => _cardView.Building;

    /// <param name="amount">The number of copies in the chest.</param>
    public void Setup(Card card, BuildingCardData data, int amount, bool isNew)
    {
        IsNew = isNew;
        _cardView.SetupWithData(card, data, isLocked: false);
        _cardBackImage.Sprite = ClientDatasets.Instance.Rarities.Find(data.CardRarity)!.Back;
        _chestCardAmount.Content = $"x{StringUtils.GetSpacedString(amount)}";
        ShowFace(false);
    }

    /// <param name="onFlipped">Called when the card has been turned over.</param>
    public void StartCardFlip(Action onFlipped)
    {
        CurrentFlipState = FlipState.Flipping;
        Host.Tweens.Sequence()
            .Append(_cardThumbnail.Object.TweenScale(new Vector3(0, 1, 1), HalfTurnTime))
            .Call(() =>
            {
                ShowFace(true);
                SceneAudio.Instance.PlayCardFlip(Building.CardRarity);
            })
            .Append(_cardThumbnail.Object.TweenScale(Vector3.One, HalfTurnTime))
            .Call(() =>
            {
                CurrentFlipState = FlipState.Flipped;
                onFlipped();
            });
    }

    private void ShowFace(bool shown)
    {
        _cardView.Object.ActiveSelf = _chestCardAmount.Object.Parent!.ActiveSelf = shown;
        _cardBackImage.Object.ActiveSelf = !shown;
        _cardView.SetNewCard(IsNew);
    }
}
