using Engine.Interface;
using Engine.Tests;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Views.Cards;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>Tests the player's deck, and the upgrades and details of cards.</summary>
public sealed class CardTests(StudioFixture studio) : IClassFixture<StudioFixture>, IDisposable
{
    private const string UpdateDeck = "metagame.cardHandler.updateDeck";
    private const string MarkNotNew = "metagame.cardHandler.markNotNew";
    private const string UpgradeCard = "metagame.cardHandler.upgradeCard";

    private readonly TestGame _game = new();

    private TestAccount _account = null!;

    [Theory]
    [InlineData("new")]
    [InlineData("rich")]
    public void Army_page_shows_every_card_once(string kind)
    {
        EnterArmy(kind == "new" ? TestAccount.CreateNew : TestAccount.CreateRich);
        _game.TakeScreenPictures(studio, $"Army_{kind}");

        foreach (var key in _account.Configs.PlayerConfig.Arenas.SelectMany(static arena => arena.CardsUnlocked))
            Assert.Single(_game.FindAll<DeckCardCellView>(), cell => cell.Building.Key == key);
    }

    [Fact]
    public void Player_replaces_a_card_in_the_deck_and_the_deck_stays_sorted()
    {
        EnterArmy(TestAccount.CreateRich);
        TapCard("sapper");
        _game.Run(0.5);
        _game.TakeScreenPictures(studio, "Army_buttons");
        TapCard("sapper");
        Assert.Null(_game.Find("Info"));
        _game.Run(0.5);

        TapCard("sapper");
        _game.Tap("Use");
        _game.Run(0.3);
        _game.TakeScreenPictures(studio, "Army_choice");
        TapCard("archer");
        _game.Run(0.1);

        var deck = _game.FindAll<DeckMandala>()[0].Cards.Select(static slot => (BuildingCardData)TestGame.Library.Get<CardData>(slot.Card!.CardId)).ToList();
        Assert.Equal(["catapult", "outrider", "sapper", "spearman", "swordsman", "watchtower"], deck.Select(static card => card.Key).Order());
        Assert.Equal(deck.OrderBy(static card => card.Order), deck);
        Assert.Equal(new UpdateDeckRequest { SlotId = 2, CardId = "sapper" }, Assert.Single(FindRequests<UpdateDeckRequest>(UpdateDeck)));
        Assert.Equal("sapper", Assert.Single(FindRequests<UpgradeCardRequest>(MarkNotNew)).CardId);
        Assert.NotNull(FindCard("archer"));
    }

    [Fact]
    public void Double_clicks_do_not_disturb_putting_a_card_into_the_deck()
    {
        EnterArmy(TestAccount.CreateRich);
        _game.Run(0.5);

        foreach (var find in new Func<Rectangle>[] { () => FindCard("sapper")!, () => _game.Find("Use")!.Rectangle!, () => FindCard("archer")! })
        {
            var clicked = find().Bounds.Centre;
            _game.Tap(clicked);
            _game.Run(0.2);
            _game.Tap(clicked);
            _game.Run(0.5);
        }

        Assert.Equal("sapper", Assert.Single(FindRequests<UpdateDeckRequest>(UpdateDeck)).CardId);
        Assert.Empty(_game.FindAll<CardInfoPopupView>());
    }

    [Theory]
    [InlineData(540, 960)]
    [InlineData(1280, 720)]
    [InlineData(360, 420)]
    public void Using_the_last_card_on_the_army_page_brings_the_deck_into_view(int width, int height)
    {
        _game.Host.Display.Resize(new(width, height));
        EnterArmy(TestAccount.CreateRich);
        foreach (var card in new[] { "trebuchet", "champion" })
            _account.Caches.CollectionCache.AddCard(card, 1);
        _game.Run(0.5);
        _game.Host.Interface.Pointer.Send(new PointerInput(PointerAction.Scroll, _game.Host.Display.Size / 2, -4));
        _game.Run(1);

        TapCard("champion");
        _game.Run(1);
        studio.SaveScreenshot(_game.Host, $"Army_lowest_buttons_{width}x{height}");
        _game.Tap("Use");
        _game.Run(1);
        studio.SaveScreenshot(_game.Host, $"Army_choice_{width}x{height}");

        Assert.NotNull(_game.Find("CHOOSE A CARD TO REPLACE"));
        var seen = _game.FindAll<ScrollArea>()[0].Rectangle.Bounds;
        Assert.All(_game.FindAll<DeckMandala>()[0].Cards, card => Assert.InRange(card.Object.Rectangle!.Bounds.Max.Y, seen.Min.Y, seen.Max.Y));
    }

    [Fact]
    public void Double_click_upgrades_a_card_only_once()
    {
        EnterArmy(TestAccount.CreateRich);
        var (player, card) = (_account.Caches.PlayerCache, _account.Caches.CollectionCache.Get("catapult")!);
        var (level, cost, coins) = (card.Level, card.UpgradeData!.SoftCost, player.Soft);
        TapCard("catapult");
        _game.Run(0.5);
        _game.TakeScreenPictures(studio, "Card");

        var button = _game.Find("UPGRADE")!.Rectangle!.Bounds.Centre;
        _game.Tap(button);
        _game.Tap(button);
        _game.Run(1.5);
        _game.TakeScreenPictures(studio, "Card_upgrade");
        Assert.Equal((level + 1, coins - cost), (card.Level, player.Soft));
        Assert.NotNull(_game.Find("12 345"));
        TapAnywhere();
        Assert.Null(_game.Find("Tap to continue"));
        _game.Run(2.5);
        _game.Tap(_game.Host.Find<CardUpgradeView>()!.Object.GetBelow<DeckCardCellView>()!.Rectangle.Bounds.Centre);
        _game.Run(2);

        Assert.Null(_game.Find("CATAPULT LEVEL UP"));
        Assert.NotNull(_game.Find("CATAPULT"));
        Assert.Single(FindRequests<UpgradeCardRequest>(UpgradeCard));
    }

    [Fact]
    public void Constant_clicking_upgrades_a_card_only_every_few_seconds()
    {
        EnterArmy(TestAccount.CreateRich);
        var card = _account.Caches.CollectionCache.Get("catapult")!;
        card.Amount = 10000;
        var level = card.Level;
        TapCard("catapult");
        _game.Run(0.5);
        var button = _game.Find("UPGRADE")!.Rectangle!.Bounds.Centre;

        for (var seconds = 0.0; seconds < 10; seconds += 0.25)
        {
            _game.Tap(button);
            _game.Run(0.2);
        }

        Assert.InRange(card.Level, level + 2, level + 4);
    }

    [Fact]
    public void Gems_can_replace_missing_coins_for_an_upgrade()
    {
        EnterArmy(TestAccount.CreateRich);
        var player = _account.Caches.PlayerCache;
        var cost = _account.Caches.CollectionCache.Get("catapult")!.UpgradeData!.SoftCost;
        player.SpendSoft(player.Soft - cost + 90);
        var (gems, needed) = (player.Hard, _account.Configs.CardCollectionConfig.ConvertSoftToHard(90));

        TapCard("catapult");
        _game.Run(0.5);
        _game.Tap("UPGRADE");
        _game.Run(0.5);
        _game.Tap($"{needed}");
        _game.Run(1);

        Assert.NotNull(_game.Find("CATAPULT LEVEL UP"));
        Assert.Equal((0, gems - needed), (player.Soft, player.Hard));
    }

    [Fact]
    public void Player_is_told_how_many_copies_are_missing_for_an_upgrade()
    {
        EnterArmy(TestAccount.CreateRich);

        TapCard("spearman");
        _game.Run(0.5);
        _game.Tap("UPGRADE");
        _game.Run(0.2);

        Assert.NotNull(_game.Find("You need 6 more copies to upgrade this unit."));
        Assert.Empty(FindRequests<UpgradeCardRequest>(UpgradeCard));
    }

    [Theory]
    [InlineData("outrider", "Fast")]
    [InlineData("archer", "Medium")]
    [InlineData("catapult", "Slow")]
    public void Card_details_show_if_the_troop_is_fast_medium_or_slow(string card, string speed)
    {
        _game.EnterHome(TestAccount.CreateRich);

        _game.Wireframe.ViewControllerFactory.CreateCardInfoPopupViewController(_game.Wireframe, TestGame.Library.Get<BuildingCardData>(card))
            .PresentOver(_game.Wireframe.CurrentViewController!);

        Assert.Equal(speed, _game.Find("SPEED")!.Parent!.Find("Value")!.Get<Text>()!.Content);
    }

    [Fact]
    public void Hints_lead_a_new_player_through_the_first_card_upgrade()
    {
        EnterArmy(TestAccount.CreateNew, TutorialStep.UpgradeCard);
        _account.Caches.PlayerCache.AddSoft(1000);
        _game.Run(2.5);
        _game.TakeScreenPictures(studio, "Hint_to_card");
        TapCard("spearman");
        _game.Run(4);
        _game.TakeScreenPictures(studio, "Hint_to_upgrade");

        _game.Tap("UPGRADE");
        _game.Run(1);

        Assert.NotNull(_game.Find("SPEARMAN LEVEL UP"));
        Assert.Equal(TutorialStep.FirstBattle, _account.Caches.TutorialCache.CurrentStep);
        _game.Run(3);
        Assert.Null(_game.Find("Glove"));
        TapAnywhere();
        _game.Run(3);
        Assert.NotNull(_game.Find("Glove"));
        _game.Tap(_game.Find("HOME")!.Rectangle!.Bounds.Centre);
        _game.Run(1);
        Assert.NotNull(_game.Find("BATTLE"));
    }

    [Fact]
    public void New_card_and_level_up_popups_ignore_early_taps()
    {
        EnterArmy(TestAccount.CreateRich);
        var (factory, screen) = (_game.Wireframe.ViewControllerFactory, _game.Wireframe.CurrentViewController!);
        factory.CreateNewCardViewController((BuildingCardData)TestGame.Library.Get<CardData>("sapper")).PresentOver(screen);
        _game.Run(1);
        _game.TakeScreenPictures(studio, "New_card");
        TapAnywhere();
        Assert.NotNull(_game.Find("SAPPER"));
        _game.Run(0.6);
        TapAnywhere();
        Assert.Null(_game.Find("SAPPER"));

        factory.CreateLevelUpViewController(8, 7).PresentOver(screen);
        _game.Run(1.5);
        TapAnywhere();
        Assert.NotNull(_game.Find("LEVEL UP!"));
        _game.Run(2);
        _game.TakeScreenPictures(studio, "Level_up");
        TapAnywhere();
        Assert.Null(_game.Find("LEVEL UP!"));
    }

    [Fact]
    public void Level_up_animation_takes_no_longer_at_a_low_frame_rate()
    {
        _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.ViewControllerFactory.CreateLevelUpViewController(8, 7).PresentOver(_game.Wireframe.CurrentViewController!);
        for (var time = 0.0; time < 3; time += 0.1)
            _game.Host.Advance(0.1);

        Assert.NotNull(_game.Find("Tap to continue"));
    }

    public void Dispose() => _game.Dispose();

    private void EnterArmy(Func<TestAccount> create, TutorialStep step = TutorialStep.Completed)
    {
        _account = _game.EnterHome(create, step);
        _game.Tap(_game.Find("ARMY")!.Rectangle!.Bounds.Centre);
        _game.Run(1);
    }

    private IEnumerable<T> FindRequests<T>(string route) =>
        _account.Servers.Requests.Where(request => request.Route == route).Select(static request => (T)request.Message);

    private Rectangle? FindCard(string key) => _game.FindAll<DeckCardCellView>().Find(cell => cell.Building.Key == key)?.Rectangle;

    private void TapAnywhere()
    {
        _game.Tap(_game.Host.Display.Size / 3);
        _game.Run(0.3);
    }

    private void TapCard(string key) => _game.Tap(FindCard(key)!.Bounds.Centre);
}
