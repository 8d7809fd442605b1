/*
 * Drives the arena screen through taps and simulated time, and checks what it shows. Each test
 * enters the home screen with a TestAccount, opens the screen with PresentArena and runs the game
 * for a moment after each step so that animations can finish before the assertions. One test
 * browses, one taps during the reveal of an arena, and one adds arenas to both the client data and
 * the player config to test scrolling.
 */
using Engine;
using Engine.Content;
using Engine.Interface;
using Engine.Tests;
using Newtonsoft.Json.Linq;
using Taloran.Client.Data;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Progress;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Protos;

namespace Taloran.Client.Tests;

/// <summary>Tests the screen with the road through the arenas.</summary>
public sealed class ArenaTests(StudioFixture studio) : IClassFixture<StudioFixture>, IDisposable
{
    /// <summary>
    /// xUnit creates a new instance of the class for each test, so each has its own game, while the
    /// studio fixture is shared by the whole class.
    /// </summary>
    private readonly TestGame _game = new();

    [Fact]
    public void Player_can_browse_all_arenas_and_the_cards_they_unlock()
    {
        var account = _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.PresentArena(0);
        _game.Run(1);
        _game.TakeScreenPictures(studio, "Arena");
        // The rich player is in arena 4, which is open. The veil appears one arena further on.
        Assert.Null(_game.Find("Veil"));
        // The offer for the arena changes while the screen is open.
        account.Caches.StoreCache.UpdateCache([new OfferBundle { Label = "arena.4", Offers = { new Offer { Id = "pack", Stock = 1 } } }]);

        _game.Tap("NextArena");
        _game.Run(0.5);
        _game.TakeScreenPictures(studio, "Arena_ahead");
        Assert.NotNull(_game.Find("Veil"));
        // The tap above led from arena 4 to 5, so NumberOfArenas - 5 more reach the last one. With
        // 10 arenas that is 5 taps.
        TapRepeatedly("NextArena", account.Configs.PlayerConfig.NumberOfArenas - 5);
        Assert.Null(_game.Find("NextArena"));

        // This goes back from the last arena to arena 2, with 8 taps if there are 10. The badge
        // labelled 1 then covers the last step, which tests a jump by badge too.
        TapRepeatedly("PreviousArena", account.Configs.PlayerConfig.NumberOfArenas - 2);
        _game.Tap("1");
        _game.Run(0.5);
        _game.TakeScreenPictures(studio, "Arena_first");
        Assert.Null(_game.Find("PreviousArena"));
        // Both sides are sorted, so only the set of cards matters and not their order on the
        // screen.
        Assert.Equal(account.Configs.PlayerConfig.GetArenaData(1)!.CardsUnlocked.Order(), FindCards().Select(static card => card.Building.Key).Order());
        _game.Tap(FindCards()[0].Rectangle.Bounds.Centre);
        _game.Run(0.5);
        Assert.NotNull(_game.Find("HEALTH POINTS"));
        Assert.Null(_game.Find("UPGRADE"));
    }

    [Fact]
    public void Arena_screen_cannot_be_closed_while_it_reveals_a_new_arena()
    {
        var account = _game.EnterHome(TestAccount.CreateRich);
        _game.Wireframe.PresentArena(1);
        _game.Run(1.3);
        _game.TakeScreenPictures(studio, "Arena_opens");

        // These three taps fall within the reveal and must have no effect. Arena 4 is still shown
        // afterwards, and only the later tap on Close works.
        _game.Tap("Close");
        _game.Tap("PreviousArena");
        _game.Tap(_game.FindAll<ArenaBadgeController>()[4].Rectangle.Bounds.Centre);
        _game.Run(1.3);
        Assert.NotNull(_game.Find("Arena 4"));
        Assert.Null(_game.Find("Veil"));
        _game.Tap("Close");
        _game.Run(1);

        Assert.Empty(_game.FindAll<ArenaView>());
        Assert.Null(_game.Find("BATTLE"));
    }

    [Fact]
    public void Arena_screen_scrolls_to_the_selected_arena()
    {
        var account = _game.EnterHome(TestAccount.CreateNew);
        var count = account.Configs.PlayerConfig.NumberOfArenas + 3;
        // This must come before UpdateConfig, while NumberOfArenas still gives the old count. With
        // 10 arenas it adds numbers 11 to 13.
        ClientDatasets.Instance.Initialize(LoadArenas(account.Configs.PlayerConfig.NumberOfArenas + 1, count));
        // Arena i + 1 starts at score i, so the new player, whose score is 0, begins in the first.
        // Only the last arena unlocks no cards.
        account.Configs.PlayerConfig.UpdateConfig(
            [],
            [.. Enumerable.Range(0, count).Select(i => new JObject { ["score"] = i, ["unlocks"] = i < count - 1 ? new JArray("archer") : new JArray() })]);
        _game.Wireframe.PresentArena(0);
        _game.Run(1);

        for (var arena = 1; arena <= count; arena++)
        {
            var road = _game.Find("Road")!.Rectangle!.Bounds;
            var badge = _game.FindAll<ArenaBadgeController>().Single(badge => badge.ArenaNumber == arena).Rectangle.Bounds;
            Assert.InRange(badge.Centre.X, road.Min.X, road.Max.X);
            Assert.Equal(arena == count, _game.Find("NoCards") != null);
            // The last arena has no next button, so this tap may find nothing. The screen then
            // stays there for the picture below.
            _game.TryTap("NextArena");
            _game.Run(0.5);
        }
        _game.TakePictures(studio, "Arena_without_cards");
    }

    public void Dispose() => _game.Dispose();

    private void TapRepeatedly(string button, int times)
    {
        for (; times > 0; times--)
        {
            _game.Tap(button);
            _game.Run(0.5);
        }
    }

    /// <summary>Loads the data for the menus, with additional arenas.</summary>
    private static ContentLibrary LoadArenas(int from, int to)
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var arenas = new JObject(Enumerable.Range(from, to - from + 1).Select(static number =>
                new JProperty($"arena_{number}", new JObject { ["number"] = number, ["arenaName"] = $"Arena {number}" })));
            // The type entry names the data class for the arenas in this document and is placed
            // ahead of them.
            arenas.AddFirst(new JProperty("type", nameof(ArenaInfoData)));
            File.WriteAllText(Path.Combine(folder, "arenas.json"), arenas.ToString());
            return ContentLibrary.Load(ContentFolder.Path, ["client", folder], typeof(ArenaInfoData).Assembly, typeof(GameData).Assembly);
        }
        finally
        {
            // The folder is gone before the caller uses the library, so Load must have read the
            // files by the time it returns.
            Directory.Delete(folder, recursive: true);
        }
    }

    private List<DeckCardCellView> FindCards() => _game.FindAll<DeckCardCellView>();
}
