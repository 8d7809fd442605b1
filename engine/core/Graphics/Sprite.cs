using System.Numerics;
using Engine.Content;

namespace Engine.Graphics;

/// <summary>A named part of a page, which templates and data refer to by its name.</summary>
public sealed class Sprite : DataAsset
{
    public required TexturePage Page { get; init; }

    /// <summary>The part's corners on the page, in pixels from its top left.</summary>
    public required Box Pixels { get; init; }

    /// <summary>The point of the part that stands at an object's place, in pixels from the part's top left.</summary>
    public Vector2 Origin { get; init; }

    /// <summary>Pixels for one world unit, or for one unit of the interface.</summary>
    public float PixelsPerUnit { get; init; } = 1;

    /// <summary>How many pixels at each edge keep their size when the sprite is stretched, or null.</summary>
    public SliceBorders? Borders { get; init; }

    /// <summary>The size in world or interface units.</summary>
    public Vector2 Size => Pixels.Size / PixelsPerUnit;

    /// <summary>The part's corners as shares of the page.</summary>
    public Box Area => new(Pixels.Min / Page.Size, Pixels.Max / Page.Size);

    /// <summary>What a button with this sprite shows while it is held down, or null.</summary>
    public Sprite? Pressed { get; internal set; }

    /// <summary>A sprite of a whole PNG file with its origin in the middle, or null when the file is none.</summary>
    /// <param name="pixelsPerUnit">Pixels for one world unit, or for one unit of the interface.</param>
    public static Sprite? FromFile(string path, float pixelsPerUnit) =>
        ImagePage.ReadInfo(path, premultiplied: false) is { } page ? Whole(Path.GetFileNameWithoutExtension(path), page, pixelsPerUnit) : null;

    /// <summary>A sprite of a whole PNG image that was downloaded, or null when it is none.</summary>
    public static Sprite? FromBytes(string name, byte[] image, float pixelsPerUnit) => ImagePage.ReadInfo(name, image) is { } page ? Whole(name, page, pixelsPerUnit) : null;

    /// <summary>A sprite of a whole page with its origin in the middle.</summary>
    public static Sprite Whole(string name, TexturePage page, float pixelsPerUnit) =>
        new() { Name = name, Page = page, Pixels = new Box(Vector2.Zero, page.Size), Origin = page.Size / 2, PixelsPerUnit = pixelsPerUnit };
}

/// <summary>Nine-slice borders: widths in pixels of the edges that a stretched sprite keeps.</summary>
public readonly record struct SliceBorders(float Left, float Top, float Right, float Bottom);
