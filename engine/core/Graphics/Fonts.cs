namespace Engine.Graphics;

public enum FontWeight
{
    /// <summary>For names, numbers and everything with an outline.</summary>
    Heavy,

    /// <summary>For running text.</summary>
    Medium,
}

/// <summary>The game's typeface, read when the first text needs it.</summary>
public static class Fonts
{
    private static readonly Lazy<Font>[] Weights = [Read(FontWeight.Heavy), Read(FontWeight.Medium)];

    public static Font Of(FontWeight weight) => Weights[(int)weight].Value;

    private static Lazy<Font> Read(FontWeight weight)
    {
        var name = $"TaloranRound-{weight}";
        return new Lazy<Font>(() => new Font(name, File.ReadAllBytes(Path.Combine(ContentFolder.Path, "fonts", name + ".ttf"))));
    }
}
