using System.Numerics;
using Engine.Content;

namespace Engine.Graphics;

/// <summary>A named part of a texture page. Templates and data refer to it by name.</summary>
public sealed class Sprite : DataAsset
{
    public required TexturePage Page { get; init; }

    /// <summary>The sprite's area on the page, in pixels from the page's top left.</summary>
    public required Box Pixels { get; init; }

    /// <summary>The point that is placed at an object's position, in pixels from the sprite's top left.</summary>
    public Vector2 Origin { get; init; }

    /// <summary>The number of pixels per unit of the world or interface.</summary>
    public float PixelsPerUnit { get; init; } = 1;

    /// <summary>The borders that keep their width when the sprite is stretched, or null if there are none.</summary>
    public SliceBorders? Borders { get; init; }

    /// <summary>The size in units of the world or interface.</summary>
    public Vector2 Size => Pixels.Size / PixelsPerUnit;

    /// <summary>The sprite's area on the page, as fractions of the page size.</summary>
    public Box Area => new(Pixels.Min / Page.Size, Pixels.Max / Page.Size);

    /// <summary>The sprite that a button shows instead of this one while it is pressed, or null.</summary>
    public Sprite? Pressed { get; internal set; }

    /// <summary>Creates a sprite from a whole PNG file, with its origin in the centre. Returns null if the file is missing or not a valid image.</summary>
    /// <param name="pixelsPerUnit">The number of pixels per unit of the world or interface.</param>
    public static Sprite? FromFile(string path, float pixelsPerUnit) =>
        ImagePage.ReadInfo(path, premultiplied: false) is { } page ? Whole(Path.GetFileNameWithoutExtension(path), page, pixelsPerUnit) : null;

    /// <summary>Creates a sprite from a downloaded PNG image. Returns null if the data is not a valid image.</summary>
    public static Sprite? FromBytes(string name, byte[] image, float pixelsPerUnit) =>
        ImagePage.ReadInfo(name, image) is { } page ? Whole(name, page, pixelsPerUnit) : null;

    /// <summary>Creates a sprite from a whole page, with its origin in the centre.</summary>
    public static Sprite Whole(string name, TexturePage page, float pixelsPerUnit) =>
        new() { Name = name, Page = page, Pixels = new Box(Vector2.Zero, page.Size), Origin = page.Size / 2, PixelsPerUnit = pixelsPerUnit };
}

/// <summary>Nine-slice borders: the widths in pixels of the edges, which stay the same when a sprite is stretched.</summary>
public readonly record struct SliceBorders(float Left, float Top, float Right, float Bottom);
