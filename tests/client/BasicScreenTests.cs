/*
 * Tests the loading screen, the generic popup, the message for pending requests and the home
 * scenery, each in a TestGame of its own. The tests advance the game by short spans, because views
 * appear and close over time, and then check the visible objects, the recorded callbacks or the
 * pixels of a screenshot. The studio fixture, which takes the pictures, is shared by the class.
 */
using Engine.Content;
using Engine.Interface;
using Engine.Tests;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Tests;

public sealed class BasicScreenTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void Loading_screen_signals_the_end_of_loading_exactly_once()
    {
        using var game = new TestGame();
        // A counter, unlike a flag, also reveals a second signal. It must still be 0 after 0.65
        // seconds and exactly 1 after 1.65.
        var loaded = 0;
        game.Loaded += () => loaded++;

        game.Run(0.65);
        game.TakePictures(studio);
        Assert.Equal(0, loaded);
        game.Run(1);

        Assert.Equal(1, loaded);
    }

    [Theory]
    [InlineData("TwoButtons")]
    [InlineData("SingleButton")]
    [InlineData("SingleIconButton")]
    [InlineData("NoButton")]
    public void Generic_popup_has_the_requested_buttons_and_closes_on_Escape(string kind)
    {
        using var game = new TestGame();
        game.Run(0.1);
        var popup = game.BasicVcFactory.CreateGenericPopupViewController();
        popup.SetupCloseable();
        // Each callback appends its own word, so the final text shows which buttons responded, in
        // what order and how often.
        var answers = "";
        popup.Setup("GIVE UP?", "Your castle falls at once and you lose trophies.");
        switch (kind)
        {
            case "TwoButtons":
                popup.SetupTwoButtons("KEEP FIGHTING", () => answers += "left ", "GIVE UP", () => answers += "right ");
                break;
            case "SingleButton":
                popup.SetupSingleButton("OK", () => answers += "single ");
                break;
            case "SingleIconButton":
                popup.SetupSingleIconButton("500", GenericPopupIcons.Soft, () => answers += "icon ");
                break;
            default:
                popup.SetupNoButton();
                break;
        }
        popup.PresentOver(game.Wireframe.CurrentViewController!);
        game.Run(0.5);
        game.TakePictures(studio, $"Message_{kind}");

        // The list holds the labels of all kinds, and TryTap passes over those that this popup
        // lacks. With two buttons both answers are recorded, which shows that the first tap left
        // the popup open.
        foreach (var button in new[] { "KEEP FIGHTING", "GIVE UP", "OK", "500", "Close" })
            game.TryTap(button);
        game.Run(0.3);

        // Only the icon button closes the popup by itself, which shows as a null ViewObject. The
        // other kinds stay open until Escape is pressed below, and for the icon button Escape must
        // simply change nothing.
        var (expected, closed) = kind switch
        {
            "TwoButtons" => ("left right ", false),
            "SingleButton" => ("single ", false),
            "SingleIconButton" => ("icon ", true),
            _ => ("", false),
        };
        Assert.Equal((expected, closed), (answers, popup.ViewObject == null));

        game.Host.Interface.PressKey("Escape");
        game.Run(0.5);
        Assert.Null(popup.ViewObject);
    }

    [Fact]
    public void Pending_request_shows_its_message()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var recorder = new ScreenRecorder();
        game.Wireframe.PresentRootViewController(Views.Core.SceneContext.State.PageHolder, recorder.CreatePage("home"));
        // The parent is the view of the page presented just above, so the scenery can only be
        // added after that page.
        game.Host.Instantiate(TestGame.Library.Template("HomeScenery"), parent: game.Wireframe.CurrentViewController!.ViewObject);
        game.Wireframe.PresentRequesting("Asking the quartermaster");
        game.Run(0.5);

        game.TakePictures(studio);
        Assert.NotNull(game.Find("Asking the quartermaster"));
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(400, 960)]
    public void Loading_screen_fills_wide_and_narrow_windows(int width, int height)
    {
        using var game = new TestGame();
        game.Host.Display.Resize(new System.Numerics.Vector2(width, height));
        game.Run(0.3);

        studio.SaveScreenshot(game.Host, $"Loading_{width}x{height}");

        // The point lies one pixel inside a corner, at (1, 719) for the wide window. A screen with
        // empty margins would leave nothing to hit there.
        Assert.NotNull(game.Host.Interface.HitTest(new System.Numerics.Vector2(1, height - 1)));
    }

    [PictureFact]
    public void Home_scenery_has_no_seams_in_a_small_wide_window()
    {
        using var game = new TestGame();
        game.Host.Display.Resize(new System.Numerics.Vector2(1290, 403));
        game.Host.Instantiate(TestGame.Library.Template("HomeScenery"), parent: game.AddPage());
        game.Run(0.1);
        var picture = studio.TakeScreenshot(game.Host);

        Assert.All(["West", "Meadow", "East"], piece =>
        {
            // The left edge of each piece is where it meets its neighbour. Six columns around it
            // are compared in one row, so an edge at 400 covers columns 397 to 402, and a gap
            // would add a second colour.
            var seam = (int)game.Find(piece)!.Rectangle!.Bounds.Min.X;
            // Only grass is visible here.
            Assert.Single(Enumerable.Range(seam - 3, 6).Select(x => picture[x, 30]).Distinct());
        });
    }
}
