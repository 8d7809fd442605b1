using Engine.Content;
using Engine.Interface;
using Engine.Loop;
using Taloran.Client.App;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Client;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;
using Taloran.Client.Views.Tutorial;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Cards;

/// <summary>Lets players look at their cards and build their deck.</summary>
public sealed class DeckBuildingViewController(
    Template template,
    SceneWireframe wireframe,
    ViewControllerFactory factory,
    ViewFactory viewFactory,
    CacheCollection caches,
    PlayerConfig playerConfig,
    CardCollectionClient client,
    BattleFactories battles) : RootViewController<DeckBuildingView>(template, wireframe)
{
    private const float FirstHintDelay = 0.5f;
    private const float HintDelay = 0.05f;
    private const float HintSize = 1.2f;

    private CellCollectionController _ownedCells = null!;
    private CellCollectionController _lockedCells = null!;
    private TutorialHint _hint = null!;
    private BuildingCardData? _unitToUse;

    private CardCollectionCache Collection => caches.CollectionCache;

    public override void OnReturnToTop()
    {
        ScheduleHint(HintDelay);
        Wireframe.PageController?.OnReturnToTop();
    }

    protected override void OnPresent()
    {
        _hint = new TutorialHint(viewFactory, View);
        _ownedCells = new CellCollectionController(-1, null, View.OwnedCellCollection);
        _lockedCells = new CellCollectionController(-1, null, View.LockedCellCollection);
        Collection.NewsCardUpdated += UpdateViews;
        Collection.CacheUpdated += UpdateViews;
        View.PracticeAction += ConfirmPracticeMatch;
        View.SelectedCardAction += () => SelectCardToUse(null);
        View.UseAction += cell => SelectCardToUse(cell.Building);
        View.InfoAction += cell => ShowCardInfoPopup(cell.Rectangle, cell.Building);
        UpdateViews();
        ScheduleHint(FirstHintDelay);
    }

    protected override void OnDismiss()
    {
        Collection.NewsCardUpdated -= UpdateViews;
        Collection.CacheUpdated -= UpdateViews;
    }

    private void UpdateViews()
    {
        View.DeckMandala.Setup(Collection.GameplayDeck, battles.Data.CardDataset, playerConfig.MaxDeckSize, OnDeckCardClicked);
        // Makes the new slots shake too if the player is choosing a card to replace.
        SelectCardToUse(_unitToUse);
        var units = playerConfig.Arenas.SelectMany(arena => FindUnits(arena.CardsUnlocked).Select(data => (data, arena.Number))).ToList();
        var owned = units.FindAll(unit => !Collection.IsCardLocked(unit.data.Key) && !Collection.IsCardInDeck(unit.data.Key));
        var locked = units.FindAll(unit => Collection.IsCardLocked(unit.data.Key));
        View.SetHeadings(unitsAvailable: owned.Count > 0, unitsLocked: locked.Count > 0);
        Fill(_ownedCells, View.OwnedCellCollection, owned, isLocked: false);
        Fill(_lockedCells, View.LockedCellCollection, locked, isLocked: true);
    }

    private IEnumerable<BuildingCardData> FindUnits(IEnumerable<string> keys) => keys.Select(battles.Data.CardDataset.Find).OfType<BuildingCardData>();

    private void Fill(CellCollectionController cells, ScrollableCellGrid grid, List<(BuildingCardData Data, int Arena)> units, bool isLocked)
    {
        cells.Reset([.. units.Select(static unit => new Cell { ItemId = unit.Data.Key })], CreateCell, CellTransition.Scale);

        CellView CreateCell(CellContext context)
        {
            var (data, arena) = units[context.Index];
            var cell = viewFactory.Create<DeckCardCellView>("DeckCardCell", grid.Content);
            cell.SetupWithData(Collection.GetOrCreate(data.Key), data, isLocked);
            cell.SetupArena(arena);
            cell.SetupInput(context.Index, _ => OnCellClicked(cell, isLocked));
            return cell;
        }
    }

    private void OnCellClicked(DeckCardCellView cell, bool isLocked)
    {
        if (!isLocked)
        {
            View.ShowButtons(cell);
            return;
        }
        Analytics.ClickCard(cell.Card.CardId, 0, 0, isLock: true, 0, cell.Card.Level);
        if (!cell.IsTeaser)
            ShowCardInfoPopup(cell.Rectangle, cell.Building);
    }

    private void OnDeckCardClicked(DeckMandalaCard slot)
    {
        if (_unitToUse != null && Collection.FindSlotId(slot.Card?.CardId) is { } slotId)
            ReplaceCard(slotId, slot.Card?.CardId ?? "", _unitToUse.Key);
        else if (slot.Card is not { } card)
            Wireframe.PageController?.ShowMessageFeedback("Open your chests to complete your Battle Army!");
        else
        {
            Analytics.ClickCard(card.CardId, card.Amount, card.UpgradeData?.SoftCost ?? 0, isLock: false, card.UpgradeData?.Copies ?? 0, card.Level);
            ShowCardInfoPopup(slot);
        }
    }

    /// <summary>Lets the player choose which card of the deck to replace with the given one. Null cancels the choice.</summary>
    private void SelectCardToUse(BuildingCardData? data)
    {
        _unitToUse = data;
        View.HideButtons();
        View.SetupSelectedCardView(data == null ? null : Collection.Get(data.Key), data);
    }

    private void ReplaceCard(long slotId, string oldCard, string newCard)
    {
        _unitToUse = null;
        if (Collection.IsCardInDeck(newCard))
            return;
        Analytics.ChangeDeckCard(oldCard, newCard);
        client.UpdateDeck(slotId, newCard);
        MarkCardNotNewIfNecessary(newCard);
    }

    private void ShowCardInfoPopup(DeckMandalaCard slot, bool showTutorial = false) =>
        ShowCardInfoPopup(slot.Rectangle, (BuildingCardData)battles.Data.CardDataset.Find(slot.Card!.CardId)!, showTutorial);

    private void ShowCardInfoPopup(Rectangle origin, BuildingCardData data, bool showTutorial = false)
    {
        _hint.Hide();
        Wireframe.PageController?.SetExperienceAnimationOrigin(origin.Bounds.Centre);
        var popup = factory.CreateCardInfoPopupViewController(Wireframe, data, showTutorial);
        if (!Collection.IsCardLocked(data.Key) && !Collection.IsCardInDeck(data.Key))
        {
            popup.SetupUseButton(() =>
            {
                SelectCardToUse(data);
                popup.Close();
            });
        }
        popup.PresentOver(Wireframe.CurrentViewController!);
        MarkCardNotNewIfNecessary(data.Key);
    }

    private void MarkCardNotNewIfNecessary(string cardId)
    {
        if (Collection.Get(cardId) is { NewCard: true })
            client.MarkNotNew(cardId);
    }

    private void ConfirmPracticeMatch()
    {
        var popup = factory.CreateGenericPopupVc();
        popup.Setup("Practice Army", "Playing on practice mode doesn't earn you trophies or chests.");
        popup.SetupTwoButtons("OK", () => PracticeMatch.Start(Wireframe, caches, battles), "Cancel", () => popup.Close());
        popup.PresentOver(Wireframe.CurrentViewController!);
    }

    private void ScheduleHint(float delay) => AsyncUtils.DelayAsyncAction(PresentUpgradeTutorial, delay, CancellationToken).Detach();

    /// <summary>Shows a new player a card that can be upgraded.</summary>
    private void PresentUpgradeTutorial()
    {
        if (PresentedViewController == null
            && caches.TutorialCache.CurrentStep == TutorialStep.UpgradeCard
            && View.DeckMandala.Cards.FirstOrDefault(static slot => slot.Card!.CanUpgrade) is { } slot)
            _hint.Show(View.TutorialArea, slot.Rectangle, () => ShowCardInfoPopup(slot, showTutorial: true), size: slot.Rectangle.Size * HintSize);
    }
}
