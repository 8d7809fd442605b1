using Engine.Desktop;
using Engine.Services;
using Microsoft.Xna.Framework;

namespace Engine.Tests;

public sealed class WindowPlacementTests
{
    private static readonly Rectangle Laptop = new(0, 0, 1366, 740);
    private static readonly Rectangle Left = new(-1920, 0, 1920, 1080);

    [Theory]
    [InlineData("600 100 380 600 0", "600 100 380 600 0")]
    [InlineData("-900 200 450 800 0", "-900 200 450 800 0")]
    // Part of the window, or all of it, was on a screen that no longer exists.
    [InlineData("1200 100 380 600 0", "946 100 380 600 0")]
    [InlineData("2500 300 380 600 1", "946 100 380 600 1")]
    [InlineData("500 -900 380 600 0", "500 40 380 600 0")]
    // Most of the window is on the left screen.
    [InlineData("-300 100 380 600 0", "-420 100 380 600 0")]
    // The window is larger than the screen.
    [InlineData("100 50 1800 1000 1", "40 40 1286 660 1")]
    // The window is exactly as large as the screen.
    [InlineData("0 0 1366 740 0", "0 0 1366 740 0")]
    // The stored placement is too small, incomplete or missing.
    [InlineData("-32000 -32000 160 28 0", "")]
    [InlineData("600 100 380", "")]
    [InlineData("", "")]
    public void Window_reopens_fully_on_screen_even_if_a_monitor_is_gone(string closed, string opened)
    {
        var folder = Directory.CreateTempSubdirectory("taloran");
        var preferences = new Preferences(Path.Combine(folder.FullName, "preferences.json"));
        preferences.Set("window", closed);

        var placement = WindowPlacement.Read(preferences, [Laptop, Left]);

        preferences.Set("window", "");
        placement?.Write(preferences);
        Assert.Equal(opened, preferences.Get("window"));
        folder.Delete(recursive: true);
    }
}
