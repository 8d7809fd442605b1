using System.Globalization;
using Engine.Services;
using Microsoft.Xna.Framework;

namespace Engine.Desktop;

/// <summary>The position of a window, its size when it is not maximised, and whether it is maximised.</summary>
internal readonly record struct WindowPlacement(Rectangle Bounds, bool Maximised)
{
    private const string Key = "window";

    // A smaller window would be hard to see and even harder to grab with the mouse.
    private const int MinSize = 200;

    // Room for the window's frame and title bar. If the title bar were outside the screen, players could not move the window.
    private const int Frame = 40;

    /// <summary>
    /// Returns where the window was when it was closed, or null if that is unknown or invalid. An area that is not completely
    /// on one screen is moved and, if necessary, made smaller.
    /// </summary>
    public static WindowPlacement? Read(Preferences preferences, IReadOnlyCollection<Rectangle> screens)
    {
        var parts = preferences.Get(Key).Split(' ');
        var numbers = new int[5];
        for (var i = 0; i < numbers.Length; i++)
        {
            if (parts.Length != numbers.Length || !int.TryParse(parts[i], CultureInfo.InvariantCulture, out numbers[i]))
                return null;
        }
        var bounds = new Rectangle(numbers[0], numbers[1], numbers[2], numbers[3]);
        if (screens.Count == 0 || bounds is not { Width: >= MinSize, Height: >= MinSize })
            return null;
        var screen = screens.MaxBy(screen => Measure(Rectangle.Intersect(screen, bounds)));
        return new WindowPlacement(screen.Contains(bounds) ? bounds : MoveInto(screen, bounds), numbers[4] != 0);
    }

    public void Write(Preferences preferences) =>
        preferences.Set(Key, string.Create(CultureInfo.InvariantCulture, $"{Bounds.X} {Bounds.Y} {Bounds.Width} {Bounds.Height} {(Maximised ? 1 : 0)}"));

    private static int Measure(Rectangle area) => area.Width * area.Height;

    private static Rectangle MoveInto(Rectangle screen, Rectangle bounds)
    {
        screen.Inflate(-Frame, -Frame);
        var (width, height) = (Math.Min(bounds.Width, screen.Width), Math.Min(bounds.Height, screen.Height));
        return new Rectangle(Math.Clamp(bounds.X, screen.X, screen.Right - width), Math.Clamp(bounds.Y, screen.Y, screen.Bottom - height), width, height);
    }
}
