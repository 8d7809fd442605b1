using System.Numerics;

namespace Engine.Graphics;

/// <summary>A named part of a page.</summary>
/// <param name="Pixels">The part's corners on the page, in pixels from its top left.</param>
/// <param name="Origin">The point of the part that stands at an object's place, in pixels from the part's top left.</param>
/// <param name="Unit">Pixels for one world unit, or for one design unit of the interface.</param>
/// <param name="Cuts">How many pixels at each edge keep their size when the sprite is stretched, or null.</param>
public sealed record Sprite(string Name, TexturePage Page, Box Pixels, Vector2 Origin, float Unit, Cuts? Cuts = null)
{
    /// <summary>The size in world or design units.</summary>
    public Vector2 Size { get; } = Pixels.Size / Unit;

    /// <summary>The part's corners as shares of the page.</summary>
    public Box Area { get; } = new(Pixels.Min / new Vector2(Page.Width, Page.Height), Pixels.Max / new Vector2(Page.Width, Page.Height));

    public override string ToString() => Name;
}

/// <summary>Widths in pixels of the edges that a stretched sprite keeps.</summary>
public readonly record struct Cuts(float Left, float Top, float Right, float Bottom);
