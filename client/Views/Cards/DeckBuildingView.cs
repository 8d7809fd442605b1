using System.Numerics;
using Engine.Content;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tweens;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;

namespace Taloran.Client.Views.Cards;

/// <summary>The page with the player's deck and all other cards.</summary>
public sealed class DeckBuildingView : AnimatedPageView
{
    private const float OpenTime = 0.18f;

    private static readonly Vector3 ShutScale = new(0.9f);

    [Authored]
    private Rectangle _tutorialPanel = null!;

    [Authored]
    private Rectangle _content = null!;

    [Authored]
    private ScrollArea _scrollView = null!;

    [Authored]
    private SceneObject _unitsAvailableTitle = null!;

    [Authored]
    private SceneObject _unitsLockedTitle = null!;

    [Authored]
    private SceneObject _cardsPanel = null!;

    [Authored]
    private SceneObject _selectedCardView = null!;

    [Authored]
    private DeckCardCellView _selectedCardCell = null!;

    [Authored]
    private Rectangle _drawer = null!;

    [Authored]
    private Rectangle _drawerBoard = null!;

    [Authored]
    private SceneObject _drawerRoom = null!;

    [Authored]
    private DeckCardCellView _drawerCell = null!;

    [Authored]
    private SceneObject _upgradeButton = null!;

    public event Action? SelectedCardAction;

    public event Action? PracticeAction;

    /// <summary>Raised when the player clicks the info button of a card.</summary>
    public event Action<DeckCardCellView>? InfoAction;

    public event Action<DeckCardCellView>? UseAction;

    [Authored]
    public ScrollableCellGrid OwnedCellCollection { get; private set; } = null!;

    [Authored]
    public ScrollableCellGrid LockedCellCollection { get; private set; } = null!;

    [Authored]
    public DeckMandala DeckMandala { get; private set; } = null!;

    /// <summary>The parent object for hints to new players.</summary>
    public SceneObject TutorialArea => _tutorialPanel.Object;

    public void SetHeadings(bool unitsAvailable, bool unitsLocked) =>
        (_unitsAvailableTitle.ActiveSelf, _unitsLockedTitle.ActiveSelf) = (unitsAvailable, unitsLocked);

    /// <summary>Replaces the lists of cards with the one card that should go into the deck. Null shows the lists again.</summary>
    public void SetupSelectedCardView(Card? card, BuildingCardData? data)
    {
        var isNew = card != null && !_selectedCardView.ActiveSelf;
        (_cardsPanel.ActiveSelf, _selectedCardView.ActiveSelf) = (card == null, card != null);
        if (card != null)
            _selectedCardCell.SetupWithData(card, data!, isLocked: false);
        DeckMandala.SetShaking(card != null);
        // Scrolls back to the deck, where the player chooses a card to replace.
        if (isNew)
            _scrollView.ScrollTo(_content);
    }

    /// <summary>Shows a card's buttons on top of its cell.</summary>
    public void ShowButtons(DeckCardCellView cell)
    {
        Host.Interface.Pointer.IgnoreSeries();
        _drawerCell.SetupWithData(cell.Card, cell.Building, isLocked: false);
        _upgradeButton.ActiveSelf = cell.Card.CanUpgrade;
        _drawer.Object.ActiveSelf = _drawerRoom.ActiveSelf = true;
        Host.Interface.Arrange();
        _drawer.Object.Position = cell.Object.Position;
        _drawer.Object.LocalScale = Vector3.One;
        var hidden = (_scrollView.Rectangle.Bounds.Min.Y - _drawerBoard.Bounds.Min.Y) / _scrollView.Object.Scale.Y;
        _drawer.Object.LocalScale = ShutScale;
        _drawer.Object.TweenScale(Vector3.One, OpenTime).With(Ease.BackOut);
        if (hidden > 0)
            _content.Object.TweenLocalPosition(_content.Object.LocalPosition + new Vector3(0, hidden, 0), OpenTime);
    }

    public void HideButtons()
    {
        Host.Interface.Pointer.IgnoreSeries();
        _drawer.Object.ActiveSelf = _drawerRoom.ActiveSelf = false;
    }

    public void SelectedCardViewClicked() => SelectedCardAction?.Invoke();

    public void PracticeButtonClicked() => PracticeAction?.Invoke();

    public void OnInfoButtonClick() => InfoAction?.Invoke(_drawerCell);

    public void OnUseButtonClick() => UseAction?.Invoke(_drawerCell);
}
