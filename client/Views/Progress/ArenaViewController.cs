using Engine.Content;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Home;
using Taloran.Shared.Game.Data;
using static Taloran.Client.Views.Progress.ArenaBadgeController;

namespace Taloran.Client.Views.Progress;

/// <summary>Lets players look at all arenas and at the cards that each of them unlocks.</summary>
/// <param name="arenaDiff">How many arenas the player has just moved up. If positive, the screen celebrates that.</param>
public sealed class ArenaViewController(
    Template template,
    SceneWireframe wireframe,
    ViewControllerFactory factory,
    ViewFactory viewFactory,
    CacheCollection caches,
    PlayerConfig config,
    CardDataset cards,
    int arenaDiff)
    : CloseableViewController<ArenaView>(template)
{
    private readonly List<ArenaBadgeController> _badges = [];
    private CellCollectionController _cardCells = null!;
    private int _arena;

    protected override void OnPresent()
    {
        View.OnNextArenaCallback += () => GoToArena(_arena + 1);
        View.OnPreviousArenaCallback += () => GoToArena(_arena - 1);
        _cardCells = new CellCollectionController(-1, null, View.OwnedCellCollection);
        new CellCollectionController(-1, null, View.ArenaCellCollection).Reset(
            [.. config.Arenas.Select(static arena => new Cell { ItemId = arena.Name })],
            context => CreateBadge(config.Arenas[context.Index]),
            CellTransition.Scale);
        GoToArena(Math.Max(caches.PlayerCache.Arena, 1));
        if (arenaDiff < 1)
            return;
        SceneAudio.Instance.PlayArenaPromotion();
        View.PlayArenaPromotion(_badges[_arena - 1]);
        AfterCloseCallback += () =>
        {
            // Checked only now because the offer may have arrived or expired while the screen was open.
            if (caches.StoreCache.ArenaOfferBundle?.Offers.Any(static offer => offer.Stock > 0) == true)
                wireframe.PageController?.PresentStore(ScrollToArea.SpecialOffers);
        };
    }

    private ArenaBadgeController CreateBadge(ArenaData arena)
    {
        var score = caches.PlayerCache.Score;
        var badge = viewFactory.Create<ArenaBadgeController>("ArenaBadge", View.ArenaCellCollection.Content);
        var state = score < arena.MinScore ? ArenaBadgeState.Locked
            : score >= config.GetArenaData(arena.Number + 1)?.MinScore ? ArenaBadgeState.Unlocked
            : ArenaBadgeState.Current;
        badge.SetupBadge(arena, state);
        badge.SetupInput(
            arena.Number,
            _ =>
            {
                if (View.CanClose)
                    GoToArena(arena.Number);
            });
        _badges.Add(badge);
        return badge;
    }

    private void GoToArena(int number)
    {
        if (config.GetArenaData(number) is not { ArenaInfo: { } info } arena)
            return;
        _arena = number;
        View.SetupArenaInfo(
            info,
            reached: caches.PlayerCache.Arena >= number,
            hasPrevious: number > 1,
            hasNext: number < config.NumberOfArenas,
            hasCards: arena.CardsUnlocked.Count > 0);
        ShowCards(arena);
        foreach (var badge in _badges)
            badge.SetSelected(badge.ArenaNumber == number);
        View.ScrollTo(_badges[number - 1]);
        SceneAudio.Instance.PlayArenaSlideSound();
    }

    private void ShowCards(ArenaData arena)
    {
        var units = arena.CardsUnlocked.Select(cards.Find).OfType<BuildingCardData>().OrderBy(static data => data.CardRarity).ToList();
        _cardCells.Reset([.. units.Select(static data => new Cell { ItemId = data.Key })], CreateCard, CellTransition.Scale);

        CellView CreateCard(CellContext context)
        {
            var data = units[context.Index];
            var isLocked = caches.CollectionCache.IsCardLocked(data.Key);
            var cell = viewFactory.Create<DeckCardCellView>("DeckCardCell", View.OwnedCellCollection.Content);
            cell.SetupWithData(caches.CollectionCache.GetOrCreate(data.Key), data, isLocked);
            cell.SetNewCard(false);
            cell.HideAmount(withLevel: true);
            if (!isLocked || !cell.IsTeaser)
                cell.SetupInput(context.Index, _ => ShowCard(data));
            return cell;
        }
    }

    private void ShowCard(BuildingCardData data)
    {
        var popup = factory.CreateCardInfoPopupViewController(wireframe, data);
        popup.HideUpgradeButton();
        popup.PresentOver(wireframe.CurrentViewController!);
    }
}
