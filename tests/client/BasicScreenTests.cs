using Engine.Content;
using Engine.Interface;
using Engine.Tests;
using Taloran.Client.Views.Common;

namespace Taloran.Client.Tests;

public sealed class BasicScreenTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Fact]
    public void The_game_opens_with_a_tip_while_it_loads()
    {
        using var game = new TestGame();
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
    public void A_message_has_the_buttons_that_its_sender_wants(string kind)
    {
        using var game = new TestGame();
        game.Run(0.1);
        var popup = game.BasicVcFactory.CreateGenericPopupViewController();
        popup.SetupCloseable();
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

        foreach (var button in new[] { "KEEP FIGHTING", "GIVE UP", "OK", "500", "Close" })
            game.TryTap(button);
        game.Run(0.3);

        var (told, closed) = kind switch
        {
            "TwoButtons" => ("left right ", false),
            "SingleButton" => ("single ", false),
            "SingleIconButton" => ("icon ", true),
            _ => ("", false),
        };
        Assert.Equal((told, closed), (answers, popup.ViewObject == null));

        game.Host.Interface.PressKey("Escape");
        game.Run(0.5);
        Assert.Null(popup.ViewObject);
    }

    [Fact]
    public void The_player_waits_for_an_answer()
    {
        using var game = new TestGame();
        game.Run(0.1);
        var recorder = new ScreenRecorder();
        game.Wireframe.PresentRootViewController(Views.Core.SceneContext.State.PageHolder, recorder.CreatePage("home"));
        game.Host.Instantiate(TestGame.Library.Template("HomeScenery"), parent: game.Wireframe.CurrentViewController!.ViewObject);
        game.Wireframe.PresentRequesting("Asking the quartermaster");
        game.Run(0.5);

        game.TakePictures(studio);
    }

    [Theory]
    [InlineData(1280, 720)]
    [InlineData(400, 960)]
    public void The_loading_screen_fits_windows_of_other_shapes(int width, int height)
    {
        using var game = new TestGame();
        game.Host.Display.Resize(new System.Numerics.Vector2(width, height));
        game.Run(0.3);

        studio.SaveScreenshot(game.Host, $"Loading_{width}x{height}");

        Assert.NotNull(game.Host.Interface.HitTest(new System.Numerics.Vector2(1, height - 1)));
    }

    [PictureFact]
    public void The_land_around_the_castle_has_no_seam_in_a_small_wide_window()
    {
        using var game = new TestGame();
        game.Host.Display.Resize(new System.Numerics.Vector2(1290, 403));
        game.Host.Instantiate(TestGame.Library.Template("HomeScenery"), parent: game.AddPage());
        game.Run(0.1);
        var picture = studio.TakeScreenshot(game.Host);

        Assert.All(["West", "Meadow", "East"], piece =>
        {
            var seam = (int)game.Find(piece)!.Rectangle!.Bounds.Min.X;
            // Nothing but grass lies there.
            Assert.Single(Enumerable.Range(seam - 3, 6).Select(x => picture[x, 30]).Distinct());
        });
    }
}
