using System.Globalization;
using Engine.Services;
using Microsoft.Xna.Framework;

namespace Engine.Desktop;

/// <summary>Where a window lies, how large it is when it doesn't fill its screen, and whether it does.</summary>
internal readonly record struct WindowPlace(Rectangle Bounds, bool Maximised)
{
    private const string Key = "window";

    // Less can hardly be seen, let alone be caught with the mouse.
    private const int MinVisible = 200;

    /// <summary>The place that the window had when it was closed, or null when that is not known or no screen shows it any more.</summary>
    public static WindowPlace? Read(Preferences preferences, IEnumerable<Rectangle> screens)
    {
        var parts = preferences.Get(Key).Split(' ');
        var numbers = new int[5];
        for (var i = 0; i < numbers.Length; i++)
        {
            if (parts.Length != numbers.Length || !int.TryParse(parts[i], CultureInfo.InvariantCulture, out numbers[i]))
                return null;
        }
        var bounds = new Rectangle(numbers[0], numbers[1], numbers[2], numbers[3]);
        var seen = screens.Any(screen => Rectangle.Intersect(screen, bounds) is { Width: >= MinVisible, Height: >= MinVisible } && bounds.Width <= screen.Width && bounds.Height <= screen.Height);
        return seen ? new WindowPlace(bounds, numbers[4] != 0) : null;
    }

    public void Write(Preferences preferences) =>
        preferences.Set(Key, string.Create(CultureInfo.InvariantCulture, $"{Bounds.X} {Bounds.Y} {Bounds.Width} {Bounds.Height} {(Maximised ? 1 : 0)}"));
}
