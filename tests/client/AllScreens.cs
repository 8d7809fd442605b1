using Google.Protobuf.WellKnownTypes;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Gameplay;
using Taloran.Client.Views.Home;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>A screen with its name, and with the actions that open and close it.</summary>
public sealed record Screen(string Name, Action Open, Action Close);

/// <summary>Lists almost all screens and popups outside of battles.</summary>
public static class AllScreens
{
    public static IReadOnlyList<Screen> Of(TestGame game, TestAccount account)
    {
        account.Servers.Responses["metagame.cardHandler.upgradeCard"] = static _ => new Any();
        account.Servers.Responses["metagame.chestHandler.openChest"] = static _ => new OpenChestResponse();
        var (router, factory) = (game.Wireframe, game.Wireframe.ViewControllerFactory);
        var (caches, configs) = (account.Caches, account.Configs);
        var sapper = (BuildingCardData)TestGame.Library.Get<CardData>("sapper");
        var chest = caches.ChestCache.MatchChests[1];
        return
        [
            Popup(() => factory.CreateGenericPopupVc()),
            Popup(() => factory.CreateSettingsViewController(router)),
            Popup(() => factory.CreateNewsViewController(Configurations.Inbox)),
            Popup(() => factory.CreateChangeNameViewController(router, isTutorial: false)),
            Popup(() => factory.CreateCardInfoPopupViewController(router, sapper)),
            Popup(() => factory.CreateNewCardViewController(sapper)),
            Popup(() => factory.CreateLevelUpViewController(8, 7)),
            Popup(() => factory.CreateArenaViewController(router, 0)),
            Popup(() => factory.CreateChestPopupViewController(router, chest, chest.Chest!)),
            Popup(() => factory.CreateChestOpeningViewControllerForChest(router, chest, chest.Chest!)),
            Popup(() => factory.CreateHardCurrencyPopupViewController(router, 900, 300)),
            Popup(() => factory.CreatePiggyBankPopupViewController(router)),
            Popup(() => factory.CreateCardOfferPopupViewController(router, caches.StoreCache.CardOfferBundle!.Offers[0], sapper)),
            Popup(() => factory.CreatePlayerProfilePopupViewController(router)),
            Popup(() => factory.CreateRankingViewController(router, RankingContext.League)),
            Popup(() => factory.CreateWinningLadderViewController()),
            Popup(() => UpgradeCard()),
            Popup(() => ShowResults()),
            new("RequestBlockView", () => router.PresentRequesting(), router.DismissRequesting),
            new("LoadingView", () => router.PresentLoading(new FakeLoadProgress(1)), () => router.DismissLoading()),
            Page("DeckBuildingView", static pageHolder => pageHolder.PresentDeckBuilding()),
            Page("StoreView", static pageHolder => pageHolder.PresentStore()),
            new("MainMenuView", () => router.PageController!.PresentHome(), () => router.PageController!.PresentDeckBuilding()),
            new("TutorialMainMenuView", router.PresentTutorialMainMenu, Home),
            new("MatchmakingView", () => router.PresentMatchmaking(), Home),
            new("GDPRView", () => router.PresentGDPR(static () => { }), Home),
            new("PageHolderView", Home, static () => { }),
        ];

        CardUpgradeViewController UpgradeCard()
        {
            var card = caches.CollectionCache.Get("swordsman")!;
            (card.Level, card.Amount) = (2, 100);
            return factory.CreateCardUpgradeViewController(card, (BuildingCardData)TestGame.Library.Get<CardData>(card.CardId), 0);
        }

        static ResultsViewController ShowResults()
        {
            var results = new ResultsViewController(TestGame.Library.Template("ResultsView"));
            results.SetupResult(GameplayResult.Victory);
            results.SetupReward(30, 80, 2, slotsFull: false, TestGame.Library.Get<ChestData>("gold"), null);
            return results;
        }

        Screen Popup<T>(Func<CloseableViewController<T>> create) where T : AnimatedView
        {
            CloseableViewController<T>? popup = null;
            return new(typeof(T).Name, () => (popup = create()).PresentOver(router.CurrentViewController!), () => popup!.Close());
        }

        Screen Page(string name, Action<PageHolderViewController> present) =>
            new(name, () => present(router.PageController!), () => router.PageController!.PresentHome());

        void Home() => router.PresentPageHolder();
    }
}
