using System.IO.MemoryMappedFiles;
using System.Numerics;
using HarfBuzzSharp;

namespace Engine.Graphics;

/// <summary>
/// A typeface read from a file: its letters, their widths and outlines. All lengths are parts of the letter size, so that text
/// is measured the same with and without a window.
/// </summary>
public sealed class Font
{
    /// <summary>How far the line's top lies above the letters' foot; the line is one letter size high.</summary>
    public const float Ascent = 0.84f;

    private readonly HarfBuzzSharp.Font _font;

    public Font(string path)
    {
        // Mapped into memory instead of read: a game shows few letters of a system's large fonts.
        using var file = MemoryMappedFile.CreateFromFile(path, FileMode.Open, null, 0, MemoryMappedFileAccess.Read);
        var view = file.CreateViewAccessor(0, 0, MemoryMappedFileAccess.Read);
        using var data = new Blob(view.SafeMemoryMappedViewHandle.DangerousGetHandle(), (int)view.Capacity, MemoryMode.ReadOnly, view.Dispose);
        using var face = new Face(data, 0);
        _font = new HarfBuzzSharp.Font(face);
        UnitSize = 1f / face.UnitsPerEm;
    }

    /// <summary>The length in which the font measures.</summary>
    internal float UnitSize { get; }

    /// <summary>The glyph for a character, or 0, which is the font's sign for missing ones.</summary>
    public ushort GetGlyph(int character) => _font.TryGetNominalGlyph(character, out var glyph) ? (ushort)glyph : (ushort)0;

    internal bool Has(ReadOnlySpan<int> characters)
    {
        foreach (var character in characters)
        {
            if (GetGlyph(character) == 0)
                return false;
        }
        return true;
    }

    public float GetAdvance(ushort glyph) => _font.GetHorizontalGlyphAdvance(glyph) * UnitSize;

    /// <summary>Appends the glyph's contours as short lines, y upwards, fine enough for a letter size in pixels.</summary>
    public void CollectOutline(ushort glyph, float size, List<(Vector2 From, Vector2 To)> lines) => new GlyphOutline(UnitSize * size, lines).Draw(_font.Handle, glyph);

    /// <summary>Turns the characters in a buffer into glyphs.</summary>
    internal void Shape(HarfBuzzSharp.Buffer characters) => _font.Shape(characters);
}
