using Engine.Interface;

namespace Taloran.Client.Views.Gameplay;

internal static class TextExtensions
{
    /// <summary>Shows a number. Only allocates a string if the number has changed, so it can be called in every frame.</summary>
    public static void ShowNumber(this Text text, int number)
    {
        if (!int.TryParse(text.Content, out var shown) || shown != number)
            text.Content = $"{number}";
    }
}
