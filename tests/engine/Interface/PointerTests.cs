using System.Numerics;
using Engine.Interface;

namespace Engine.Tests.Interface;

public sealed class PointerTests
{
    [Fact]
    public void Covered_button_is_clicked_only_if_the_button_above_lets_clicks_through()
    {
        using var screen = new TestScreen();
        var clicked = "";
        screen.AddButton(0, 0, 200, 100).Clicked += () => clicked += "below ";
        var above = screen.AddButton(50, 0, 200, 100);
        above.Clicked += () => clicked += "above ";
        var group = above.Object.Add<CanvasGroup>();

        screen.Click(100, 50);
        group.BlocksHits = false;
        screen.Click(100, 50);
        group.BlocksHits = true;
        group.Interactable = false;
        screen.Click(100, 50);
        above.Object.ActiveSelf = false;
        screen.Click(100, 50);
        screen.Click(300, 50);

        Assert.Equal("above below below ", clicked);
    }

    [Fact]
    public void Canvas_with_a_higher_order_gets_clicks_before_canvases_added_later()
    {
        using var screen = new TestScreen();
        screen.Page.Get<Canvas>()!.Order = 1;
        var clicked = "";
        screen.AddButton(0, 0, 100, 100).Clicked += () => clicked += "page";
        var other = screen.Host.Build("Other", p => p.Add<Canvas>());
        screen.AddButton(-700, -700, 2000, 2000, other).Clicked += () => clicked += "other";

        screen.Click(50, 50);

        Assert.Equal("page", clicked);
    }

    [Theory]
    [InlineData(0.3, 0, 0, true, "first ")]
    [InlineData(0.3, 0, 0, false, "first second ")]
    [InlineData(0.5, 0, 0, true, "first second ")]
    [InlineData(0.3, 60, 0, true, "first second ")]
    [InlineData(0.1, 0, 0.8, true, "first ")]
    public void IgnoreRepeats_only_affects_quick_clicks_in_the_same_place(double pause, float distance, double timeToOpen, bool ignoresRepeats, string expected)
    {
        using var screen = new TestScreen();
        var clicked = "";
        var below = screen.AddButton(0, 0, 200, 100);
        below.Clicked += () =>
        {
            clicked += "first ";
            screen.AddButton(0, 0, 200, 100).Clicked += () => clicked += "second ";
            if (ignoresRepeats)
                screen.Host.Interface.Pointer.IgnoreRepeats();
        };

        screen.Click(50, 50);
        // The frame in which something opens can take a long time.
        screen.Host.Advance(timeToOpen);
        screen.Run((int)(pause * 60) - 2);
        screen.Click(50 + distance, 50);

        Assert.Equal(expected, clicked);
    }

    [Theory]
    [InlineData(0.5, 0.1, 1)]
    [InlineData(0.9, 0.3, 1)]
    [InlineData(1.1, 0.1, 4)]
    public void IgnoreUntilPause_ignores_clicks_until_the_player_pauses(double pause, double hold, int expected)
    {
        using var screen = new TestScreen();
        var (pointer, clicks) = (screen.Host.Interface.Pointer, 0);
        screen.AddButton(0, 0, 100, 100).Clicked += () => clicks++;
        screen.Click(50, 50);
        pointer.IgnoreUntilPause();

        for (var i = 0; i < 3; i++)
        {
            screen.Run((int)(pause * 60));
            // Simulates a popup that opens by itself.
            pointer.IgnoreSeries();
            screen.Send(PointerAction.Press, 50, 50);
            screen.Run((int)(hold * 60));
            screen.Send(PointerAction.Release, 50, 50);
        }
        screen.Run();

        Assert.Equal(expected, clicks);
    }

    [Fact]
    public void IgnoreSeries_can_ignore_slow_clicks_for_half_a_second()
    {
        using var screen = new TestScreen();
        var clicks = 0;
        screen.AddButton(0, 0, 100, 100).Clicked += () => clicks++;
        screen.Click(50, 50);
        screen.Host.Interface.Pointer.IgnoreSeries(includesSlowClicks: true);

        for (var i = 0; i < 3; i++)
        {
            screen.Run(26);
            screen.Click(50, 50);
        }

        Assert.Equal(3, clicks);
    }

    [Fact]
    public void Clicks_that_arrive_in_the_same_frame_are_handled_in_successive_frames()
    {
        using var screen = new TestScreen();
        var clicks = 0;
        screen.AddButton(0, 0, 100, 100).Clicked += () => clicks++;
        for (var i = 0; i < 3; i++)
        {
            screen.Send(PointerAction.Press, 50, 50);
            screen.Send(PointerAction.Release, 50, 50);
        }

        var held = "";
        for (var i = 0; i < 7; i++)
        {
            screen.Run();
            held += screen.Host.Interface.Pointer.Held ? "x" : ".";
        }

        Assert.Equal(3, clicks);
        Assert.Equal("x.x.x..", held);
    }

    [Theory]
    [InlineData(1)]
    [InlineData(1.5f)]
    public void Button_is_not_clicked_if_the_pointer_is_released_outside(float magnification)
    {
        using var screen = new TestScreen();
        var clicks = 0;
        var button = screen.AddButton(0, 0, 100, 100);
        button.Rectangle.Magnification = magnification;
        button.Object.LocalScale = new Vector3(magnification);
        button.Clicked += () => clicks++;

        screen.Send(PointerAction.Press, 50, 50);
        screen.Run(10);
        Assert.Equal(0.95f * magnification, button.Object.LocalScale.X, 3);
        screen.Send(PointerAction.Release, 250, 50);
        screen.Run(20);

        Assert.Equal(0, clicks);
        Assert.Equal(magnification, button.Object.LocalScale.X);
    }
}
