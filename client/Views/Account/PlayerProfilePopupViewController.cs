using Engine.Content;
using Engine.Loop;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Common;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;
using Card = Taloran.Client.Metagame.Model.Card;

namespace Taloran.Client.Views.Account;

/// <summary>Shows the profile of any player. The player's own profile also has the latest battles.</summary>
public sealed class PlayerProfilePopupViewController(
    Template template,
    SceneWireframe wireframe,
    ViewControllerFactory factory,
    ViewFactory viewFactory,
    ConfigCollection configs,
    BattleFactories battles,
    ProfileOpener profileOpener)
    : CloseableViewController<PlayerProfileView>(template)
{
    private CacheCollection? _caches;
    private object? _shownLogs;

    private PlayerConfig PlayerConfig => configs.PlayerConfig;

    private CardDataset Dataset => battles.Data.CardDataset;

    public void SetupSelfPlayer(CacheCollection caches)
    {
        _caches = caches;
        ShowSelf();
        ShowOwnDeck();
        View.CanChangeName = true;
        View.OnChangeName += () => factory.CreateChangeNameViewController(wireframe, isTutorial: false).PresentOver(wireframe.CurrentViewController!);
        View.OnBattleLog += () => FillBattleLog(caches.HistoryCache).Detach();
        View.ShowPlayerInfo();
    }

    public void SetupWithPlayerData(Profile profile, PlayerStats stats)
    {
        var arena = PlayerConfig.GetArenaData(Math.Max(PlayerConfig.GetArenaByScore(profile.Score), 1));
        View.SetupPlayerInfo(new ProfileInfo(
            profile.Name,
            profile.Locale,
            profile.Level,
            profile.Score,
            arena,
            CastleHealth(profile.Level),
            stats.GamesPlayed,
            stats.Victories,
            stats.MaxScore));
        ShowDeck(profile.Deck.Select(card => new Card(
            card.Id,
            configs.CardCollectionConfig.GetCardRarityById(card.Id),
            card.Level,
            0,
            false,
            configs.CardCollectionConfig.GetDisplayableLevel(card.Id, card.Level))));
        View.CanChangeName = false;
        View.HideTabs();
    }

    protected override void OnPresent()
    {
        _caches?.PlayerCache.CacheUpdated += ShowSelf;
        _caches?.CollectionCache.CacheUpdated += ShowOwnDeck;
    }

    protected override void OnDismiss()
    {
        _caches?.PlayerCache.CacheUpdated -= ShowSelf;
        _caches?.CollectionCache.CacheUpdated -= ShowOwnDeck;
    }

    private void ShowSelf()
    {
        var player = _caches!.PlayerCache;
        View.SetupPlayerInfo(new ProfileInfo(
            player.Name,
            player.Locale,
            player.Level,
            player.Score,
            player.CurrentArena,
            CastleHealth(player.Level),
            player.GamesPlayed,
            player.Victories,
            player.MaxScore));
    }

    private void ShowOwnDeck() => ShowDeck(_caches!.CollectionCache.GameplayDeck);

    private int CastleHealth(int level) => battles.Cards.CreateCastleCard(level).Attributes.MaxHealth;

    private void ShowDeck(IEnumerable<Card> cards) => View.DeckMandala.Setup(cards, Dataset, PlayerConfig.MaxDeckSize, slot =>
    {
        if (slot.Card is { } card)
            ShowCard((BuildingCardData)Dataset.Find(card.CardId)!);
    });

    private void ShowCard(BuildingCardData data) => factory.CreateCardInfoPopupViewController(wireframe, data).PresentOver(wireframe.CurrentViewController!);

    private async Task FillBattleLog(MatchHistoryCache history)
    {
        // Shortly after the game has started, the battle log may not be loaded yet.
        await View.Host.Until(() => history.BattleLogs != null, CancellationToken);
        var logs = history.BattleLogs!;
        if (logs == _shownLogs)
            return;
        _shownLogs = logs;
        View.HasBattles = logs.Count > 0;
        new CellCollectionController(-1, null, View.BattleLogGrid)
            .Reset([.. logs.Select(static log => new Cell { ItemId = log.MatchId })], CreateCell, CellTransition.Scale);

        BattleLogCellView CreateCell(CellContext context)
        {
            var log = logs[context.Index];
            var cell = viewFactory.Create<BattleLogCellView>("BattleLogCell", View.BattleLogGrid.Content);
            cell.SetupWithBattleLog(log, battles.Data.MapDataset.Find(log.Map)?.Title ?? log.Map);
            cell.HomePlayer.Setup(log.Profile, Dataset, configs.CardCollectionConfig, ShowCard);
            cell.VisitorPlayer.Setup(log.Opponent, Dataset, configs.CardCollectionConfig, ShowCard);
            cell.VisitorPlayer.ProfileClicked += () => profileOpener.Open(log.Opponent.Id);
            return cell;
        }
    }
}
