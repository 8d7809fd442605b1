using System.Collections;
using System.Diagnostics;
using System.Reflection;
using Engine.Scenes;
using Google.Protobuf.WellKnownTypes;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Client.Tests;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Core;
using Taloran.Client.Views.Gameplay;
using Taloran.Client.Views.Home;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Protos;

namespace Taloran.Benchmarks;

/// <summary>Opens and closes every screen again and again; tells which takes longest, and what they leave behind.</summary>
internal static class ScreensCommand
{
    private const int Rounds = 100;
    private const BindingFlags Fields = BindingFlags.Instance | BindingFlags.Static | BindingFlags.NonPublic | BindingFlags.Public;

    public static void Run(string[] arguments)
    {
        var rounds = arguments.Length > 0 ? int.Parse(arguments[0]) : Rounds;
        using var game = new TestGame();
        var account = game.EnterHome(TestAccount.CreateRich);
        account.Servers.Answers["metagame.cardHandler.upgradeCard"] = static _ => new Any();
        account.Servers.Answers["metagame.chestHandler.openChest"] = static _ => new OpenChestResponse();
        var (router, factory) = (game.Wireframe, game.Wireframe.ViewControllerFactory);
        var (caches, configs) = (account.Caches, account.Configs);
        var sapper = (BuildingCardData)TestGame.Library.Get<CardData>("sapper");
        var chest = caches.ChestCache.MatchChests[1];
        Screen[] screens =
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
            Page("DeckBuildingView", static shell => shell.PresentDeckBuilding()),
            Page("StoreView", static shell => shell.PresentStore()),
            new("MainMenuView", () => router.PageController!.PresentHome(), () => router.PageController!.PresentDeckBuilding()),
            new("TutorialMainMenuView", router.PresentTutorialMainMenu, Home),
            new("MatchmakingView", router.PresentMatchmaking, Home),
            new("GDPRView", () => router.PresentGDPR(static () => { }), Home),
            new("PageHolderView", Home, static () => { }),
        ];
        foreach (var screen in screens)
            Measure(screen, 3);
        var before = Count();
        var times = screens.Select(screen => (screen.Name, Time: Measure(screen, rounds))).OrderByDescending(static screen => screen.Time).ToList();
        var left = Count() - before;
        foreach (var (name, time) in times)
            Console.WriteLine(FormattableString.Invariant($"{name} {time:0.0} ms"));
        Console.WriteLine(FormattableString.Invariant($"screens {screens.Length} worst_open_ms {times[0].Time:0.0} {times[0].Name} leaked {left}"));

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

        Screen Page(string name, Action<PageHolderViewController> present) => new(name, () => present(router.PageController!), () => router.PageController!.PresentHome());

        void Home() => router.PresentPageHolder();

        double Measure(Screen screen, int times)
        {
            var figures = new List<double>();
            for (var i = 0; i < times; i++)
            {
                var longest = Watch(screen.Open);
                // Pages come when the former one has left.
                for (var frame = 0; frame < 30; frame++)
                    longest = Math.Max(longest, Watch(static () => { }));
                figures.Add(longest);
                screen.Close();
                game.Run(0.6);
            }
            return figures.Median();
        }

        double Watch(Action action)
        {
            var start = Stopwatch.GetTimestamp();
            action();
            game.Host.Advance(1 / 60.0);
            game.Host.Interface.Arrange();
            return Stopwatch.GetElapsedTime(start).TotalMilliseconds;
        }

        // All that can be forgotten: objects in the scenes, tweens, and those who listen to what outlives a screen.
        int Count()
        {
            Home();
            game.Run(10);
            var tweens = (ICollection)typeof(Engine.Tweens.TweenRunner).GetField("_tweens", Fields)!.GetValue(game.Host.Tweens)!;
            return game.Host.Scenes.SelectMany(static scene => scene.Roots).Sum(CountObjects) + tweens.Count
                + ((object[])[caches.PlayerCache, caches.CollectionCache, caches.ChestCache, caches.StoreCache, caches.PiggyBankCache, caches.TutorialCache, caches.LeagueCache, caches.RankingCache,
                    game.Host.Display, game.Host.Application, game.Host.Interface]).Sum(CountListeners);
        }
    }

    private static int CountObjects(SceneObject place) => 1 + place.Children.Sum(CountObjects);

    private static int CountListeners(object source)
    {
        var count = 0;
        for (var type = source.GetType(); type != null; type = type.BaseType)
            count += type.GetFields(Fields | BindingFlags.DeclaredOnly).Select(field => field.GetValue(source)).OfType<Delegate>().Sum(static listeners => listeners.GetInvocationList().Length);
        return count;
    }

    private sealed record Screen(string Name, Action Open, Action Close);
}
