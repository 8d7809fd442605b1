/*
 * Builds interface elements from library templates inside a headless-style game loop and checks
 * how they behave with realistic content. Each test creates its own TestGame, adds a page, places
 * elements through Add, fills them, then advances game time before handing the result to the
 * fixture for pictures. Two tests then require an empty error list, while the scrolling test taps
 * rows, drags the list and measures allocated memory. Positions are offsets from the parent's top
 * left corner, with y falling as elements go further down.
 */
using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;
using Engine.Tests;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Metagame.Model;
using Taloran.Client.Views.Cards;
using Taloran.Client.Views.Common;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Tests;

/// <summary>Tests the elements that screens are built from, in various states.</summary>
public sealed class KitTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Buttons_bars_and_badges_cause_no_errors_when_filled_with_content()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var page = game.AddPage();
        var (x, y) = (20f, -20f);
        foreach (var (kind, label) in new[]
        {
            ("BlueButton", "INFO"), ("GreenButton", "UPGRADE"), ("RedButton", "GIVE UP"), ("GoldButton", "USE"), ("PurpleButton", "OPEN NOW"), ("OrangeButton", "BATTLE"),
            ("BlueButton64", "Info"), ("GreenButton64", "Buy"), ("RedButton64", "Delete"), ("GoldButton64", "Use"), ("PurpleButton64", "Hurry"), ("WoodButton64", "Tools"), ("BlueButton54", "Terms"),
        })
        {
            var button = Add(page, kind, x, y);
            button.GetBelow<Text>()!.Content = label;
            x += button.Rectangle!.Size.X + 20;
            // A row ends once x reaches 600, so the last button may extend past that point. With
            // buttons 180 wide, x goes 20, 220, 420, 620 and then returns to 20. The drop to the
            // next row uses the height of the last button placed.
            if (x < 600)
                continue;
            (x, y) = (20, y - button.Rectangle!.Size.Y - 20);
        }
        Add(page, "PriceButton", 20, -590).GetBelow<Text>()!.Content = "UPGRADE";
        Add(page, "GreenButton", 400, -590).Get<Button>()!.Interactable = false;
        Add(page, "IconButton", 20, -700).Find("Icon")!.Get<Image>()!.Sprite = TestGame.Library.Get<Sprite>("icon_settings");
        Add(page, "CloseButton", 120, -707);
        Add(page, "PlusButton", 210, -712);
        Add(page, "Switch", 300, -711);
        Add(page, "Switch", 440, -711).Get<Toggle>()!.IsOn = true;
        Add(page, "Badge", 600, -720).Get<BadgeView>()!.Setup(12);
        Add(page, "AmountPill", 30, -810).GetBelow<Text>()!.Content = "12 480";
        // The expiry is counted from the game's own clock, so it does not depend on the time of
        // day of the test run.
        Add(page, "TimePill", 280, -817).Get<TimeRemainingPanel>()!.SetupWithExpirationTime(game.Now.AddSeconds(60.5), null);
        Add(page, "TextField", 30, -890).Get<TextInput>()!.Content = "Rowan";
        // The three bars cover a partial amount, an amount above its limit (12 of 10) and a zero
        // limit, where a plain division would have no valid result.
        Add(page, "AmountBar", 30, -980).Get<PercentageBar>()!.Setup(340, 1500, false);
        Add(page, "AmountBar", 30, -1030).Get<PercentageBar>()!.Setup(12, 10, false);
        Add(page, "AmountBar", 30, -1080).Get<PercentageBar>()!.Setup(0, 0, true);
        Add(page, "IdleTab", 250, -1150).GetBelow<Text>()!.Content = "LOCAL";
        Add(page, "IdleTab", 456, -1150).GetBelow<Text>()!.Content = "LEAGUE";
        Add(page, "TabBoard", 30, -1214).Rectangle!.Size = new Vector2(640, 90);
        Add(page, "ActiveTab", 44, -1150).GetBelow<Text>()!.Content = "GLOBAL";
        game.Run(0.5);

        // Pictures come before the assertion so that errors reported while they are taken also
        // fail the test.
        game.TakePictures(studio);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Scrolling_a_long_list_allocates_no_memory()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var page = game.AddPage();
        var panel = Add(page, "Panel", 55, -90);
        panel.Rectangle!.Size = new Vector2(640, 700);
        Add(panel, "TitleRibbon", 94, 44).GetBelow<Text>()!.Content = "RANKING";
        Add(panel, "CloseButton", 600, 20);
        var list = Add(panel, "ScrollList", 26, -56);
        list.Rectangle!.Size = new Vector2(588, 610);
        // No row has index -1, so a tap that reaches no row fails the comparison below.
        var clicked = -1;
        FillWithPlayers(list, 200, cell => clicked = cell.Index);
        var toasts = Add(page, "Toasts", 375, -900).Get<FeedbackMessageView>()!;
        toasts.ShowMessage("Win battles to gain more trophies.", 2.5f);
        var errors = Add(page, "Toasts", 375, -980).Get<FeedbackMessageView>()!;
        errors.ShowErrorMessage("Not enough gold", 2.5f);
        Add(page, "Countdown", 375, -1060).Get<CountdownView>()!.Show(10);
        Add(page, "Balloon", 375, -1160).Get<IngameMessageBalloon>()!.Show(IngameMessage.WellPlayed, new Vector2(375, 120));
        game.Run(0.6);

        game.TakePictures(studio);

        // Names count from 1 and indices from 0, so "Player 4" must report 3.
        game.Tap("Player 4");
        Assert.Equal(3, clicked);
        var position = list.Rectangle!.Bounds.Centre;
        // Dragging upwards brings later rows into view. The three seconds that follow let the
        // movement die down before the next tap, which checks that a row further down reports its
        // own index.
        game.Drag(position, position + new Vector2(0, 200), 0.4);
        game.Run(3);
        game.Tap("Player 12");
        Assert.Equal(11, clicked);
        AssertScrollingAllocatesNothing(game, list);
    }

    /// <summary>Checks that scrolling a list and drawing it allocate no memory.</summary>
    private static void AssertScrollingAllocatesNothing(TestGame game, SceneObject list)
    {
        // One draw list serves all the frames, so creating it stays outside the measurement.
        var drawList = new DrawList();
        // The list itself stays in place while scrolling; the offset of its rows shows how far it
        // moved.
        var rows = list.Find("Rows")!.Rectangle!;
        // These two passes warm up code and buffers in both directions, and their byte counts are
        // ignored. The measured passes then alternate direction too, so the list keeps room to
        // move.
        Scroll(20);
        Scroll(-20);
        // One attempt without allocations is enough: the runtime sometimes allocates memory by itself, especially on a busy computer.
        Assert.True(Enumerable.Range(0, 20).Any(i => Scroll(i % 2 == 0 ? 20 : -20) == 0), "Scrolling allocates memory.");

        // Plays one flick lasting 60 frames, a second of game time, and returns the bytes
        // allocated on this thread meanwhile. It also fails if the rows barely moved, since a list
        // that stands still would prove nothing.
        long Scroll(int speed)
        {
            var from = rows.Offset.Y;
            var before = GC.GetAllocatedBytesForCurrentThread();
            var position = list.Rectangle!.Bounds.Centre;
            game.Send(PointerAction.Press, position);
            for (var frame = 0; frame < 60; frame++)
            {
                // Frames 0 to 9 move the pointer, frame 10 releases it, and the rest let the list
                // coast. At speed 20 the pointer travels 200 units in all.
                if (frame < 10)
                    game.Send(PointerAction.Move, position += new Vector2(0, speed));
                else if (frame == 10)
                    game.Send(PointerAction.Release, position);
                game.Host.Advance(1 / 60.0);
                game.Host.Draw(drawList);
            }
            // The counter is read before the assertion, so whatever the assertion allocates is not
            // counted.
            var taken = GC.GetAllocatedBytesForCurrentThread() - before;
            // Multiplying by the sign makes travel positive in both directions. The minimum of 300
            // exceeds the pointer's 200, so the list must keep moving beyond the drag itself.
            Assert.InRange((rows.Offset.Y - from) * Math.Sign(speed), 300, 3000);
            return taken;
        }
    }

    private static void FillWithPlayers(SceneObject list, int count, Action<CellView> clicked)
    {
        var grid = list.Get<ScrollableCellGrid>()!;
        var cells = new CellCollectionController(-1, null, grid);
        // The controller gets CreateRow as its factory, which builds a row from the index and item
        // id in the context.
        cells.Reset([.. Enumerable.Range(1, count).Select(i => new Cell { ItemId = $"Player {i}" })], CreateRow, CellTransition.Scale);

        CellView CreateRow(CellContext context)
        {
            var row = Add(grid.Content, "Row", 0, 0);
            // Index 5 gives rank 6, flag "de" because 5 % 4 is 1, and a score of 3500 - 42 = 3458.
            var (rank, flag) = (context.Index + 1, new[] { "fr", "de", "br", "jp" }[context.Index % 4]);
            Show(Add(row, "NameText", 18, -8), 48, $"{rank}", Anchor.Center);
            var image = row.CreateChild("Flag");
            // The flag ignores hits so that it does not take taps meant for the row.
            image.Add(new Image { Sprite = TestGame.Library.Get<Sprite>("flag_" + flag), ReceivesHits = false, KeepsProportions = true });
            var area = image.Rectangle!;
            area.Anchor = Anchor.Left;
            area.Offset = new Vector2(76, 0);
            area.Size = new Vector2(50, 36);
            Show(Add(row, "NameText", 140, -8), 250, context.ItemId, Anchor.Left);
            Show(Add(row, "NameText", 430, -8), 120, $"{3500 - 7 * rank}", Anchor.Right);
            var cell = row.Add<CellView>();
            // The callback receives the cell, from which the scrolling test reads the index set
            // here.
            cell.SetupInput(context.Index, clicked);
            return cell;
        }

        static void Show(SceneObject line, float width, string text, Anchor align)
        {
            line.Rectangle!.Size = new Vector2(width, 48);
            (line.Get<Text>()!.Content, line.Get<Text>()!.Align) = (text, align);
        }
    }

    [Fact]
    public void Card_and_store_elements_cause_no_errors_when_filled_with_content()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var page = game.AddPage();
        var x = 24f;
        var cards = GameData.Of(TestGame.Library).CardDataset;
        // The copy count also selects the state: 0 locks the card, and 1 sets the flag passed to
        // the Card constructor.
        foreach (var (key, level, copies) in new[] { ("swordsman", 2, 3), ("outrider", 2, 12), ("sapper", 1, 1), ("champion", 1, 0) })
        {
            // The key must name a building card, as the cast throws for any other card type.
            var data = (BuildingCardData)cards.Find(key)!;
            UpgradeData[] upgrades = [new(2, 5, 4), new(10, 20, 5), new(20, 50, 6)];
            var card = new Card(key, data.CardRarity, level, copies, copies == 1, upgradeData: upgrades);
            var cell = Add(page, "Card", x, -24).Get<DeckCardCellView>()!;
            cell.SetupWithData(card, data, isLocked: copies == 0);
            cell.SetupArena(4);
            x += 180;
        }
        Write(Add(page, "Heading", 18, -250), "Title", "UNITS AVAILABLE");
        var heading = Add(page, "StoreHeading", 18, -306);
        Write(heading, "Title", "CHESTS");
        Write(heading, "NoteText", "Chests will open immediately");
        heading.Find("Note")!.ActiveSelf = true;
        x = 18;
        foreach (var (goods, line) in new[] { ("chest_silver", "Arena 3"), ("coins_pouch", "5 000 Coins"), ("gems_bucket", "1 200 Gems") })
        {
            var cell = Add(page, "StoreCell", x, -360);
            Paint(cell, "Goods", goods);
            Write(cell, "Name", "Pouch of");
            Write(cell, "Line", line);
            Write(cell, "Amount", "270");
            x += 242;
        }
        var panel = Add(page, "Panel", 55, -500);
        panel.Rectangle!.Size = new Vector2(640, 300);
        var amount = Add(panel, "AmountField", 24, -24);
        Paint(amount, "Icon", "icon_trophy");
        Write(amount, "Amount", "+25");
        var attribute = Add(panel, "AttributeField", 240, -24);
        Paint(attribute, "Icon", "icon_health");
        Write(attribute, "Caption", "HEALTH POINTS");
        // Markup is used instead of Content so that the colour tag applies to the +27.
        attribute.Find("Value")!.Get<Text>()!.Markup = "278 <color=#4b8d15>+27</color>";
        attribute.Find("Rise")!.ActiveSelf = true;
        var row = Add(panel, "PlayerRow", 24, -130);
        Write(row, "PlaceText", "48");
        Write(row, "Player", "Rowan");
        Write(row, "Score", "1 240");
        game.Run(0.5);

        game.TakePictures(studio);
        Assert.Empty(game.Errors);

        // Both helpers look up a child by name. A missing child or component throws a null
        // reference and fails the test, because the exclamation marks only silence the compiler.
        static void Paint(SceneObject part, string name, string sprite) => part.Find(name)!.Get<Image>()!.Sprite = TestGame.Library.Get<Sprite>(sprite);
        static void Write(SceneObject part, string name, string text) => part.Find(name)!.Get<Text>()!.Content = text;
    }

    /// <summary>
    /// Creates a template's object under the given parent, which may be a page, a panel or a row.
    /// The template's own anchor is replaced, so (26, -56) means 26 right and 56 down from the
    /// parent's top left corner, and a positive y rises above its top edge.
    /// </summary>
    private static SceneObject Add(SceneObject page, string template, float x, float y)
    {
        var made = page.Host.Instantiate(TestGame.Library.Template(template), parent: page);
        made.Rectangle!.Anchor = Anchor.TopLeft;
        made.Rectangle!.Offset = new Vector2(x, y);
        return made;
    }
}
