using Engine.Interface;

namespace Taloran.Client.Views.Gameplay;

internal static class TextExtensions
{
    /// <summary>Shows a number that is set again and again; only a change makes a new text.</summary>
    public static void ShowNumber(this Text text, int number)
    {
        if (!int.TryParse(text.Content, out var shown) || shown != number)
            text.Content = $"{number}";
    }
}
