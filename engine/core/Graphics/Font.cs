using System.IO.MemoryMappedFiles;
using System.Numerics;
using HarfBuzzSharp;

namespace Engine.Graphics;

/// <summary>A font read from a file. The widths of its glyphs are fractions of the font size.</summary>
public sealed class Font
{
    /// <summary>The distance from the top of a line to its baseline, as a fraction of the font size, if the line height is 1.</summary>
    public const float Ascent = 0.84f;

    private readonly HarfBuzzSharp.Font _font;

    public Font(string path)
    {
        // Maps the file into memory instead of reading it, because system fonts are large and the game only shows a few of their characters.
        using var file = MemoryMappedFile.CreateFromFile(path, FileMode.Open, null, 0, MemoryMappedFileAccess.Read);
        var view = file.CreateViewAccessor(0, 0, MemoryMappedFileAccess.Read);
        using var data = new Blob(view.SafeMemoryMappedViewHandle.DangerousGetHandle(), (int)view.Capacity, MemoryMode.ReadOnly, view.Dispose);
        using var face = new Face(data, 0);
        _font = new HarfBuzzSharp.Font(face);
        UnitSize = 1f / face.UnitsPerEm;
    }

    /// <summary>The length of one font unit, as a fraction of the font size.</summary>
    internal float UnitSize { get; }

    /// <summary>Returns the glyph for a character, or 0 (the glyph for missing characters) if the font does not have it.</summary>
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

    /// <summary>Appends the glyph's outline as short lines in pixels, with y pointing upwards. The larger the font size, the more lines a curve gets.</summary>
    public void CollectOutline(ushort glyph, float size, List<(Vector2 From, Vector2 To)> lines) =>
        new GlyphOutline(UnitSize * size, lines).Draw(_font.Handle, glyph);

    /// <summary>Converts the characters in a buffer to glyphs.</summary>
    internal void Shape(HarfBuzzSharp.Buffer characters) => _font.Shape(characters);
}
