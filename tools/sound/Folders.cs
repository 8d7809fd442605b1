using Engine;

namespace Taloran.Sound;

/// <summary>The places in the repository that sound is written to.</summary>
internal static class Folders
{
    private static readonly string Root = Path.GetDirectoryName(ContentFolder.Path)!;

    /// <summary>Committed sounds that the game loads.</summary>
    public static string Content { get; } = Directory.CreateDirectory(Path.Combine(Root, "content", "sound")).FullName;

    /// <summary>Pictures of the sounds to look at while working on them; never committed.</summary>
    public static string Pictures { get; } = Directory.CreateDirectory(Path.Combine(Root, "artifacts", "sound")).FullName;
}
