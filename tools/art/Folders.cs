using Engine;

namespace Taloran.Art;

public static class Folders
{
    private static readonly string Root = Path.GetDirectoryName(ContentFolder.Path)!;

    /// <summary>The art that the game loads. It is committed.</summary>
    public static string Content { get; } = Directory.CreateDirectory(Path.Combine(Root, "content", "art")).FullName;

    /// <summary>The program that players start. It contains the game's icon.</summary>
    public static string Game { get; } = Path.Combine(Root, "game");

    /// <summary>Overviews to look at while you draw. They are never committed.</summary>
    public static string Pictures { get; } = Directory.CreateDirectory(Path.Combine(Root, "artifacts", "pictures")).FullName;

    /// <summary>The source code of the art tools.</summary>
    public static string Sources { get; } = Path.Combine(Root, "tools", "art");
}
