namespace Engine.Interface;

/// <summary>An area that a <see cref="Veil"/> leaves clear.</summary>
public sealed class Hole : Element
{
    /// <summary>The radius of the corners; one of half the size or more makes the hole round.</summary>
    public float Corner { get; set; } = 1000;

    /// <summary>How far the veil fades in around the hole.</summary>
    public float Softness { get; set; } = 42;
}
