using Engine;

namespace Taloran.Art;

/// <summary>The places in the repository that art is written to.</summary>
public static class Folders
{
    private static readonly string Root = Path.GetDirectoryName(ContentFolder.Path)!;

    /// <summary>Committed art that the game loads.</summary>
    public static string Content { get; } = Directory.CreateDirectory(Path.Combine(Root, "content", "art")).FullName;

    /// <summary>The program that players start; its icon is part of it.</summary>
    public static string Game { get; } = Path.Combine(Root, "game");

    /// <summary>Sheets to look at while drawing; never committed.</summary>
    public static string Pictures { get; } = Directory.CreateDirectory(Path.Combine(Root, "artifacts", "pictures")).FullName;

    /// <summary>The sources of the art tools.</summary>
    public static string Sources { get; } = Path.Combine(Root, "tools", "art");
}
