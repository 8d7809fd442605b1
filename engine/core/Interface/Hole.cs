namespace Engine.Interface;

/// <summary>An area that a <see cref="Veil"/> leaves clear.</summary>
public sealed class Hole : Element
{
    /// <summary>The radius of the corners. If it is at least half of the size, the hole is round.</summary>
    public float Corner { get; set; } = 1000;

    /// <summary>The width of the soft edge around the hole.</summary>
    public float Softness { get; set; } = 42;
}
