using Engine;

namespace Taloran.Sound;

internal static class Folders
{
    private static readonly string Root = Path.GetDirectoryName(ContentFolder.Path)!;

    /// <summary>The sounds that the game loads. They are committed.</summary>
    public static string Content { get; } = Directory.CreateDirectory(Path.Combine(Root, "content", "sound")).FullName;

    /// <summary>Spectrograms to look at while you work on sounds. They are never committed.</summary>
    public static string Pictures { get; } = Directory.CreateDirectory(Path.Combine(Root, "artifacts", "sound")).FullName;
}
